// The ticket that a new pod is to work on, as the ticket screens hand it to the create-pod dialog.

export interface TicketContext {
  id: number;
  slug: string;
  title: string;
  description?: string;
  repositoryId?: number;
}
