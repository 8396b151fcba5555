// Members and invitations of one organisation, and the actions on them. Each list is fetched again after a change, and stays
// on show meanwhile.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import {
  createInvitation,
  type Invitation,
  listInvitations,
  resendInvitation,
  revokeInvitation,
} from '@/lib/account/invitation-api.ts';
import {
  listMembers,
  type OrganizationMember,
  removeMember,
  updateMemberRole,
} from '@/lib/account/organization-api.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { inviteRefusal, type MembersFailure } from './invite-refusal.ts';
import type { GivenRole } from './RoleSelect.tsx';

/**
 * Holds the state behind the members page: two lists loaded for one organisation, one failure, one
 * success text, and the ids that have work under way. An action clears the old failure before it
 * calls the service. After inviting, revoking, removing or changing a role, the list is fetched
 * again, and the last three also alter the loaded list at once. `invite` leaves a refusal to its
 * caller, who can hand it to `showRefusedInvitation` later; the other actions turn an error into
 * `failure` themselves.
 */
export interface MembersOptions {
  orgSlug: string;
  t: Translator;
  confirm: (options: ConfirmOptions) => Promise<boolean>;
}

export function useMembers({ orgSlug, t, confirm }: MembersOptions) {
  const [failure, setFailure] = useState<MembersFailure>();
  /** A new object each time, so that the same text is shown again for its full time. */
  const [success, setSuccess] = useState<{ text: string }>();
  // A ref, because it is read after a wait: a state value would be the one of an older render.
  const isOpen = useRef(false);
  useEffect(() => {
    // Set here and not only at the start, since React's strict mode runs the cleanup and the
    // effect once more in development. The flag would stay false after that.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const resending = useBusyItems<bigint>();
  const revoking = useBusyItems<bigint>();
  const removing = useBusyItems<bigint>();
  const fail = (text: string, log: string, error: unknown) => {
    console.error(log, error);
    setFailure({ text, cause: error });
  };

  const members = useAsyncData<readonly OrganizationMember[]>(
    async () => (await listMembers(orgSlug)).items,
    [orgSlug],
    {
      keepPreviousData: true,
      renewal: { onReturn: true },
      onError: (error) => console.error('Failed to load members:', error),
    },
  );
  const invitations = useAsyncData<readonly Invitation[]>(
    async () => (await listInvitations(orgSlug)).items,
    [orgSlug],
    {
      keepPreviousData: true,
      renewal: { onReturn: true },
      onError: (error) => console.error('Failed to load invitations:', error),
    },
  );
  // Starts both fetches, but the returned promise follows the members alone.
  const refetch = () => {
    void invitations.refetch();
    return members.refetch();
  };

  /** Removes something. It counts as done when a colleague has removed it before. */
  const removeAtService = async (
    work: () => Promise<unknown>,
    failedText: string,
    log: string,
  ): Promise<boolean> => {
    setFailure(undefined);
    try {
      // `work` is a function, so that nothing starts before the old failure is cleared, and an
      // error thrown at its start is caught as well.
      await work();
    } catch (error) {
      // An error that means "already gone" falls through to the fetch and returns true, so the
      // caller drops the row as after its own removal.
      if (!isAlreadyGone(error)) {
        fail(failedText, log, error);
        return false;
      }
    }
    // Not awaited, so that the caller can take the row out while the fetch is still running.
    void refetch();
    return true;
  };

  const ask = (dialog: string, confirmText: string, subject: string) =>
    confirm({
      variant: 'destructive',
      title: t(`settings.members.${dialog}.title`),
      subject,
      description: t(`settings.members.${dialog}.description`),
      confirmText: t(`settings.members.${confirmText}`),
      cancelText: t('common.cancel'),
    });

  /** Rejects when the service refuses. */
  const invite = async (email: string, role: GivenRole, draftId: string) => {
    setFailure(undefined);
    await createInvitation(orgSlug, email, role, draftId);
    setSuccess({ text: t('settings.members.inviteSent', { email }) });
    void invitations.refetch();
  };
  /** For a refusal after the dialog was closed. Returns false if the page is closed as well. */
  const showRefusedInvitation = (error: unknown) => {
    // The failure is set in either case; the result tells the caller whether the page is still
    // there to show it.
    setFailure(inviteRefusal(error));
    return isOpen.current;
  };

  const revoke = async ({ id, email }: Invitation) => {
    // The busy check comes first, so that a second click during the work opens no further dialog.
    if (revoking.ids.has(id) || !(await ask('revokeDialog', 'revoke', email))) return;
    // Wrapped in a function, so the id counts as busy only from the call in `removeAtService`, not
    // while the question is open.
    const work = () => revoking.during(id, () => revokeInvitation(orgSlug, id));
    if (!(await removeAtService(work, 'failedToRevoke', 'Failed to revoke invitation:'))) return;
    setSuccess({ text: t('settings.members.invitationRevoked') });
    // `current` can be undefined when nothing was loaded, and then stays so.
    invitations.setData((current) => current?.filter((invitation) => invitation.id !== id));
  };

  const resend = async ({ id }: Invitation) => {
    setFailure(undefined);
    try {
      await resending.during(id, () => resendInvitation(orgSlug, id));
      setSuccess({ text: t('settings.members.invitationResent') });
    } catch (error) {
      fail('failedToResend', 'Failed to resend invitation:', error);
      // It may have been accepted meanwhile.
      if (isAlreadyGone(error)) void refetch();
    }
  };

  const remove = async ({ userId, user }: OrganizationMember) => {
    // `||` passes over empty texts too, which `??` would keep: an empty name with the username
    // 'bo' gives 'bo'.
    const name = user?.name || user?.username || user?.email || '';
    if (removing.ids.has(userId) || !(await ask('removeDialog', 'remove', name))) return;
    const work = () => removing.during(userId, () => removeMember(orgSlug, userId));
    if (!(await removeAtService(work, 'failedToRemove', 'Failed to remove member:'))) return;
    members.setData((current) => current?.filter((member) => member.userId !== userId));
  };

  const changeRole = async (userId: bigint, role: GivenRole) => {
    setFailure(undefined);
    try {
      await updateMemberRole(orgSlug, userId, role);
    } catch (error) {
      fail('failedToUpdate', 'Failed to update role:', error);
      // A colleague has removed the member.
      if (isAlreadyGone(error)) void refetch();
      return;
    }
    // Copies the changed member instead of writing to it, and hands back the others as the same
    // objects.
    const changed = (member: OrganizationMember) => (member.userId === userId ? { ...member, role } : member);
    members.setData((current) => current?.map(changed));
    void members.refetch();
  };

  // The same function on each render, so an effect that depends on it doesn't run again for its
  // sake.
  const clearFailure = useCallback(() => setFailure(undefined), []);
  const clearSuccess = useCallback(() => setSuccess(undefined), []);
  return {
    // "Try again" is offered for the members alone, but mostly the invitations have failed with them.
    members: { ...members, refetch },
    invitations,
    failure,
    success,
    resending: resending.ids,
    revoking: revoking.ids,
    removing: removing.ids,
    invite,
    showRefusedInvitation,
    revoke,
    resend,
    remove,
    changeRole,
    clearFailure,
    clearSuccess,
  };
}
