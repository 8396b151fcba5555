// The dialog to share a pod or a repository with members of the organisation.
import { X } from 'lucide-react';
import { useRef, useState } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import {
  createGrant,
  deleteGrant,
  type GrantRecord,
  type GrantResourceType,
  listGrants,
} from '@/lib/account/grant-client.ts';
import { listMembers, type OrganizationMember } from '@/lib/account/organization-api.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg, useCurrentUser } from '@/lib/session/auth-store.ts';

export interface ShareDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Goes with `resourceId` into each grant request; together they name what is shared.
   */
  resourceType: GrantResourceType;
  /** A pod key, or a repository's id as text. */
  resourceId: string;
}

/**
 * `Sharing` holds the state and does the requests; this part only supplies the frame and the close
 * button. Changes take effect one by one as they are made, so closing has nothing to save or
 * discard.
 */
export function ShareDialog({ open, onOpenChange, ...resource }: ShareDialogProps) {
  const t = useTranslations();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent title={t('share.title')} className="max-w-md">
        <Sharing {...resource} t={t} />
        <DialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            {t('common.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Members who can be given access: neither the user themselves nor members who already have it. */
function membersToShareWith(
  members: readonly OrganizationMember[],
  grants: readonly Pick<GrantRecord, 'user_id'>[],
  currentUserId: number | undefined,
): OrganizationMember[] {
  // An unknown user puts `undefined` in the set, which matches no member. With user 7, a grant for
  // 8 and the members 7, 8 and 9, only 9 is left.
  const left = new Set([currentUserId, ...grants.map((grant) => grant.user_id)]);
  // A set compares without converting, so the member's id has to become a number like the ids in
  // the set.
  return members.filter((member) => !left.has(Number(member.userId)));
}

interface SharingProps extends Pick<ShareDialogProps, 'resourceType' | 'resourceId'> {
  t: Translator;
}

/**
 * Keeps no list of its own: after each attempt to share or revoke it loads grants and members
 * again, and the select and the rows follow from that reply.
 */
function Sharing({ resourceType, resourceId, t }: SharingProps) {
  // Undefined without an organisation. The load is then switched off, and `share` and `revoke`
  // return at once.
  const orgSlug = useCurrentOrg()?.slug;
  const currentUserId = useCurrentUser()?.id;
  // Loads both lists side by side and succeeds only if both do, so a failed member list also shows
  // as a failure to load. The `!` on `orgSlug` relies on `enabled` below.
  const load = async () => {
    const [{ grants }, { items }] = await Promise.all([
      listGrants(orgSlug!, resourceType, resourceId),
      listMembers(orgSlug!),
    ]);
    return { grants, members: items };
  };
  // `keepPreviousData` keeps the rows in view while they are loaded again, which happens after
  // every change. Without it the list would give way to the spinner each time.
  const { data, loading, error, refetch } = useAsyncData(load, [orgSlug, resourceType, resourceId], {
    enabled: orgSlug !== undefined,
    keepPreviousData: true,
    renewal: { onReturn: true },
    onError: (reason) => console.error('Failed to load sharing info:', reason),
  });
  // Both are undefined until a load has succeeded. The rendering relies on the difference:
  // undefined means not known, an empty array means shared with nobody.
  const { grants, members } = data ?? {};
  // The member's id as text, as the select wants it; the empty string is the prompt.
  const [chosen, setChosenUserId] = useState('');
  const [sharing, setSharing] = useState(false);
  /** The failure of the last change. */
  const [failure, setFailure] = useState<string>();
  // Leads to the select's element, which has no ref of its own here.
  const form = useRef<HTMLDivElement>(null);
  const { confirm, dialogProps } = useConfirmDialog();
  const offered = membersToShareWith(members ?? [], grants ?? [], currentUserId);
  // A colleague may have shared it with the chosen member.
  const chosenUserId = offered.some(({ userId }) => String(userId) === chosen) ? chosen : '';

  // The button shows as loading from the request until the lists are renewed. By then the new
  // member has a row and is no longer offered.
  const share = async () => {
    if (!orgSlug || !chosenUserId) return;
    setSharing(true);
    setFailure(undefined);
    try {
      await createGrant(orgSlug, resourceType, resourceId, Number(chosenUserId));
      // Only after success. After a failure the choice stays, so another attempt takes one click,
      // unless the new list shows that the member has access after all.
      setChosenUserId('');
      // The button is disabled until another member is chosen.
      form.current?.querySelector<HTMLElement>('[role="combobox"]')?.focus();
    } catch (reason) {
      console.error('Failed to share:', reason);
      // Stays until the next attempt to share or revoke clears it; the reload that follows
      // doesn't.
      setFailure(t('share.grantFailed'));
    }
    // After a failure as well: only the reply may have been lost.
    await refetch();
    setSharing(false);
  };

  // Asks first, then deletes by the id of the grant, not of the member. The message of an earlier
  // failure is cleared only once the user has confirmed, so cancelling leaves it standing.
  const revoke = async (grant: GrantRecord) => {
    if (!orgSlug) return;
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('share.revokeConfirmTitle'),
      description: t('share.revokeConfirmDescription'),
      confirmText: t('share.revoke'),
      cancelText: t('common.cancel'),
    });
    // Nothing has been sent yet, so there is nothing to load again.
    if (!confirmed) return;
    setFailure(undefined);
    try {
      await deleteGrant(orgSlug, resourceType, resourceId, grant.id);
    } catch (reason) {
      // A colleague may have revoked it.
      if (!isAlreadyGone(reason)) {
        // Any other failure leaves the row in place, unless the reload shows that the grant is
        // gone.
        console.error('Failed to revoke access:', reason);
        setFailure(t('share.revokeFailed'));
      }
    }
    // Runs in every case. It removes the row after a success, and also when the grant was gone
    // already or only the reply was lost.
    await refetch();
  };

  // The spinner and the error view appear only when there are no rows to keep. If a reload fails
  // with grants at hand, the list stays and the notice below reports it, though a failed change
  // takes precedence there. In the options `||` also passes over empty strings, so a member with
  // an empty name is offered by username or email.
  return (
    <DialogBody ref={form} className="flex flex-col gap-3">
      <OptionSelect
        label={t('share.selectUser')}
        value={chosenUserId}
        onChange={setChosenUserId}
        options={[
          { value: '', text: t('share.selectUserPlaceholder'), isPrompt: true },
          ...offered.map(({ userId, user }) => ({
            value: String(userId),
            text: user?.name || user?.username || user?.email || '',
          })),
        ]}
      />
      <Button className="w-full" disabled={!chosenUserId} loading={sharing} onClick={share}>
        {t('share.share')}
      </Button>
      <h3 className="mt-2 font-medium text-control">{t('share.sharedWith')}</h3>
      {loading && !grants?.length ? (
        <div className="flex h-11 items-center justify-center">
          <Spinner />
        </div>
      ) : error && !grants ? (
        <ErrorState size="compact" className="py-2" title={t('share.loadFailed')} onRetry={refetch} />
      ) : grants?.length === 0 ? (
        <p className="flex h-11 items-center text-muted-foreground">{t('share.noShares')}</p>
      ) : (
        <ul className="-mx-2 max-h-60 overflow-y-auto">
          {grants?.map((grant) => (
            <GrantRow key={grant.id} grant={grant} onRevoke={() => revoke(grant)} t={t} />
          ))}
        </ul>
      )}
      <Notice>{failure ?? (error && grants && t('share.loadFailed'))}</Notice>
      <ConfirmDialog {...dialogProps} />
    </DialogBody>
  );
}

function GrantRow({ grant, onRevoke, t }: { grant: GrantRecord; onRevoke: () => void; t: Translator }) {
  // Doesn't fall back to the email, unlike the select, because the email has its own line below.
  const name = grant.user?.name || grant.user?.username || '';
  return (
    <li className="flex h-11 items-center gap-3 rounded-md px-2 hover:bg-accent">
      <Avatar name={name} />
      <span className="min-w-0 flex-1 leading-4">
        <span className="block truncate">{name}</span>
        <span className="block truncate text-muted-foreground text-xs">{grant.user?.email}</span>
      </span>
      <IconButton label={t('share.revoke')} onClick={onRevoke} className="text-destructive">
        <X />
      </IconButton>
    </li>
  );
}
