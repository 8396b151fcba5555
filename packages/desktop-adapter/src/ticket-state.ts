// The window's tickets, board, labels and open ticket. The core keeps none, so nothing is passed on.
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { TicketCache } from '@corvantile/state/ticket/ticket-cache.ts';
import { ExternalTicketMethods } from './external-methods.ts';
import { askedAt } from './invoke.ts';

/**
 * Each method below hands its argument to the cache in the same turn and gives nothing back; what
 * changed is read from `cache`. Nothing is caught here, so an error from the cache reaches the
 * caller.
 */
export class DesktopTicketState extends ExternalTicketMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new TicketCache();

  /**
   * The cache gets the result of `askedAt` for this reply along with it, as it does for a single
   * ticket, the current one and the board.
   */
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

  /**
   * `status` tells the cache which column is meant. No `askedAt` goes with this reply, unlike with
   * the fetched columns above.
   */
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

  set_current_ticket(request: EncodedMessage): void {
    this.cache.setCurrentTicket(request);
  }

  insert_created_label(request: EncodedMessage): void {
    this.cache.insertCreatedLabel(request);
  }

  remove_cached_label(request: EncodedMessage): void {
    this.cache.removeCachedLabel(request);
  }

  /**
   * Takes JSON text where the other methods take encoded messages. `get_ticket_pods` of the ticket
   * service keeps its own text for each slug and doesn't call this, so the caller has to.
   */
  set_ticket_pods(slug: string, podsJson: string): void {
    this.cache.setTicketPods(slug, podsJson);
  }
}
