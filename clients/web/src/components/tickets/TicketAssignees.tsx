// The assignees of a ticket: three avatars, and the number of the others.
import type { CachedTicketAssignee } from '@corvantile/state/ticket/ticket-records.ts';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';

/**
 * Draws assignees as overlapping avatars, up to this number, and one more that counts the rest:
 * five assignees give three avatars and "+2".
 */
const SHOWN = 3;

export interface TicketAssigneesProps {
  assignees: readonly CachedTicketAssignee[] | undefined;
  /** The size of an avatar. */
  className: string;
}

export function TicketAssignees({ assignees = [], className }: TicketAssigneesProps) {
  // The default above turns a missing list into an empty one, so both end here and no empty span
  // is left in the layout.
  if (assignees.length === 0) return null;
  return (
    <span className="flex -space-x-1.5">
      {assignees.slice(0, SHOWN).map(({ user_id, user }) => (
        <Avatar
          key={user_id}
          named
          name={user?.name || user?.username}
          picture={user?.avatar_url}
          className={cn('ring-2 ring-background', className)}
        />
      ))}
      {assignees.length > SHOWN && (
        <Avatar className={cn('text-muted-foreground ring-2 ring-background', className)}>
          +{assignees.length - SHOWN}
        </Avatar>
      )}
    </span>
  );
}
