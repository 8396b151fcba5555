// The dialog in which a pod is created.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { TicketContext } from './ticket-context.ts';

export interface CreatePodModalProps {
  open: boolean;
  onClose: () => void;
  /** Called before `onClose`. */
  onCreated: (pod: CachedPod) => void;
  /** The pod is made for this ticket: prompt and repository come from it. */
  ticketContext?: TicketContext;
}

export function CreatePodModal({ open }: CreatePodModalProps): React.ReactNode {
  if (open) throw new Error("Pods can't be created yet.");
  return null;
}
