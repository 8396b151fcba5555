// The ticket that a new pod is for, as the ticket screens pass it to the create-pod dialog.

export interface TicketContext {
  id: number;
  slug: string;
  title: string;
  description?: string;
  repositoryId?: number;
}
