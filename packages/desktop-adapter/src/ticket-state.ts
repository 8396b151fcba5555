// The window's tickets, board, labels and open ticket. The core keeps none, so nothing is passed on.
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { TicketCache } from '@corvantile/state/ticket/ticket-cache.ts';
import { askedAt } from './invoke.ts';

export class DesktopTicketState {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new TicketCache();

  tickets_json(): string {
    return this.cache.ticketsJson();
  }

  board_columns_json(): string {
    return this.cache.boardColumnsJson();
  }

  labels_json(): string {
    return this.cache.labelsJson();
  }

  current_ticket_json(): string | null {
    return this.cache.currentTicketJson();
  }

  tickets_bytes(): Uint8Array {
    return this.cache.ticketsBytes();
  }

  current_ticket_bytes(): Uint8Array {
    return this.cache.currentTicketBytes();
  }

  board_columns_bytes(): Uint8Array {
    return this.cache.boardColumnsBytes();
  }

  labels_bytes(): Uint8Array {
    return this.cache.labelsBytes();
  }

  ticket_pods_bytes(slug: string): Uint8Array {
    return this.cache.ticketPodsBytes(slug);
  }

  filter_tickets(request: EncodedMessage): Uint8Array {
    return this.cache.filterTickets(request);
  }

  apply_fetched_tickets(reply: EncodedMessage): void {
    this.cache.applyFetchedTickets(reply, askedAt(reply));
  }

  apply_fetched_ticket(reply: EncodedMessage): void {
    this.cache.applyFetchedTicket(reply, askedAt(reply));
  }

  apply_fetched_current_ticket(reply: EncodedMessage): void {
    this.cache.applyFetchedCurrentTicket(reply, askedAt(reply));
  }

  apply_fetched_board_columns(reply: EncodedMessage): void {
    this.cache.applyFetchedBoardColumns(reply, askedAt(reply));
  }

  apply_appended_board_column_tickets(status: string, reply: EncodedMessage): void {
    this.cache.applyAppendedBoardColumnTickets(status, reply);
  }

  apply_fetched_labels(reply: EncodedMessage): void {
    this.cache.applyFetchedLabels(reply);
  }

  insert_created_ticket(request: EncodedMessage): void {
    this.cache.insertCreatedTicket(request);
  }

  patch_cached_ticket(request: EncodedMessage): void {
    this.cache.patchCachedTicket(request);
  }

  apply_ticket_status_event(request: EncodedMessage): void {
    this.cache.applyTicketStatusEvent(request);
  }

  apply_ticket_deleted_event(request: EncodedMessage): void {
    this.cache.applyTicketDeletedEvent(request);
  }

  replace_board_columns(request: EncodedMessage): void {
    this.cache.replaceBoardColumns(request);
  }

  append_board_column_tickets(request: EncodedMessage): void {
    this.cache.appendBoardColumnTickets(request);
  }

  set_current_ticket(request: EncodedMessage): void {
    this.cache.setCurrentTicket(request);
  }

  replace_cached_labels(request: EncodedMessage): void {
    this.cache.replaceCachedLabels(request);
  }

  insert_created_label(request: EncodedMessage): void {
    this.cache.insertCreatedLabel(request);
  }

  remove_cached_label(request: EncodedMessage): void {
    this.cache.removeCachedLabel(request);
  }

  set_ticket_pods(slug: string, podsJson: string): void {
    this.cache.setTicketPods(slug, podsJson);
  }
}
