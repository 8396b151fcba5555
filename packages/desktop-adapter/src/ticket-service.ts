// The object through which ticket calls go, and the pods of tickets as the service last named them.
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { invoke } from './invoke.ts';
import { bridgedService } from './pass-through-services.ts';

const ticketCalls = () =>
  bridgedService('ticket', [
    'list_tickets_connect',
    'get_ticket_connect',
    'create_ticket_connect',
    'update_ticket_connect',
    'delete_ticket_connect',
    'update_ticket_status_connect',
    'get_active_tickets_connect',
    'get_board_connect',
    'get_sub_tickets_connect',
    'add_assignee_connect',
    'remove_assignee_connect',
    'list_labels_connect',
    'create_label_connect',
    'update_label_connect',
    'delete_label_connect',
    'add_label_connect',
    'remove_label_connect',
  ]);

export function createTicketService() {
  const podTexts = new Map<string, string>();
  return {
    ...ticketCalls(),

    /** The JSON text of an object whose `pods` list holds the ticket's pods. */
    async get_ticket_pods(slug: string, activeOnly: boolean): Promise<string> {
      const text = (await invoke('ticketGetTicketPods', slug, activeOnly)) as string;
      podTexts.set(slug, text);
      return text;
    },

    /**
     * The JSON text of the list that `get_ticket_pods` last gave for the ticket. Part of the published interface, like
     * the methods in `external-methods.ts`.
     */
    ticket_pods_json(slug: string): string {
      const pods = parseJsonObject(podTexts.get(slug))?.pods;
      return Array.isArray(pods) ? JSON.stringify(pods) : '[]';
    },
  };
}
