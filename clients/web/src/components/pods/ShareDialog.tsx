// Gives members of the organisation access to one pod or repository, and takes it away again.
import type { GrantResourceType } from '@/lib/account/grant-client.ts';

export interface ShareDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  resourceType: GrantResourceType;
  /** A pod key, or a repository's id as text. */
  resourceId: string;
}

export function ShareDialog({ open }: ShareDialogProps): React.ReactNode {
  if (open) throw new Error('Nothing can be shared yet.');
  return null;
}
