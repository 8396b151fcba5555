// The invitations that were not accepted yet. Nothing is shown without any.
import { Mail } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { Invitation } from '@/lib/account/invitation-api.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { RowList } from '../SettingsRows.tsx';
import { formatExpiryDate } from './expiry-date.ts';
import { RoleBadge } from './RoleBadge.tsx';

/**
 * Draws a card with one row for each open invitation: its address, role, expiry day and two
 * buttons. The outer component takes out the list and hands its other props on to every row
 * unchanged, so a row finds out by its own id whether it is busy. No state is kept here: a click
 * passes the whole invitation to the caller, and a row changes when the caller passes new sets or
 * a new list.
 */
export interface PendingInvitationsProps {
  invitations: readonly Invitation[];
  /** The ids of those that are being sent again. */
  resending: ReadonlySet<bigint>;
  /**
   * Kept apart from `resending`, so that the two buttons of a row show their progress
   * independently.
   */
  revoking: ReadonlySet<bigint>;
  onResend: (invitation: Invitation) => void;
  onRevoke: (invitation: Invitation) => void;
  t: Translator;
}

export function PendingInvitations({ invitations, ...row }: PendingInvitationsProps) {
  const title = row.t('settings.members.pendingInvitations');
  if (invitations.length === 0) return null;
  return (
    <Card flush title={title}>
      <RowList
        label={title}
        items={invitations}
        keyOf={({ id }) => String(id)}
        row={(invitation) => <InvitationRow invitation={invitation} {...row} />}
      />
    </Card>
  );
}

/**
 * Looks up its `id` in both sets. Sets compare bigints by value, so an id from a newly fetched
 * list still matches: with `resending` holding 5n, row 5n says 'resending' and row 6n 'resend'.
 * The second button only gets `aria-busy` and a spinner, so `onRevoke` has to cope with a repeated
 * click.
 */
function InvitationRow({
  invitation,
  resending,
  revoking,
  onResend,
  onRevoke,
  t,
}: Omit<PendingInvitationsProps, 'invitations'> & { invitation: Invitation }) {
  const { id, email, role, expiresAt } = invitation;
  const text = (key: string) => t(`settings.members.${key}`);
  return (
    <>
      <Mail aria-hidden="true" className="mx-2 size-4 shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1 basis-52">
        <p className="flex flex-wrap items-center gap-x-2">
          <span className="min-w-0 select-text break-words font-medium">{email}</span>
          <RoleBadge role={role} />
        </p>
        <p className="text-muted-foreground text-xs">
          {t('settings.members.pendingExpires', { date: formatExpiryDate(expiresAt) })}
        </p>
      </div>
      <div className="ml-auto flex items-center gap-1">
        <Button
          type="button"
          variant="outline"
          size="sm"
          aria-label={`${text('resend')}: ${email}`}
          loading={resending.has(id)}
          onClick={() => onResend(invitation)}
        >
          {text(resending.has(id) ? 'resending' : 'resend')}
        </Button>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          aria-label={`${text('revoke')}: ${email}`}
          className="text-destructive hover:text-destructive"
          aria-busy={revoking.has(id)}
          onClick={() => onRevoke(invitation)}
        >
          {revoking.has(id) && <Spinner size="sm" />}
          {text('revoke')}
        </Button>
      </div>
    </>
  );
}
