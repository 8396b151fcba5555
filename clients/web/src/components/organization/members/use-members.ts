// Members and invitations of one organisation, and what is done to them. Each list is read again after a change, and stays
// on show meanwhile.
import { useCallback, useState } from 'react';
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

export interface MembersOptions {
  orgSlug: string;
  t: Translator;
  confirm: (options: ConfirmOptions) => Promise<boolean>;
}

export function useMembers({ orgSlug, t, confirm }: MembersOptions) {
  const [failure, setFailure] = useState<MembersFailure>();
  /** An object of its own each time, so that the same text again is news. */
  const [success, setSuccess] = useState<{ text: string }>();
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
  const refetch = () => {
    void members.refetch();
    void invitations.refetch();
  };

  /** Takes something away. Whatever was gone already, by somebody else's hand, is as good as removed. */
  const takeAway = async (
    work: () => Promise<unknown>,
    failedText: string,
    log: string,
  ): Promise<boolean> => {
    setFailure(undefined);
    try {
      await work();
    } catch (error) {
      if (!isAlreadyGone(error)) {
        fail(failedText, log, error);
        return false;
      }
    }
    refetch();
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

  /** Gives what kept the invitation from being sent. */
  const invite = async (email: string, role: GivenRole): Promise<MembersFailure | undefined> => {
    setFailure(undefined);
    try {
      await createInvitation(orgSlug, email, role);
    } catch (error) {
      console.error('Failed to invite member:', error);
      const refusal = inviteRefusal(error);
      setFailure(refusal);
      return refusal;
    }
    setSuccess({ text: t('settings.members.inviteSent', { email }) });
    void invitations.refetch();
    return undefined;
  };

  const revoke = async ({ id, email }: Invitation) => {
    if (revoking.ids.has(id) || !(await ask('revokeDialog', 'revoke', email))) return;
    const work = () => revoking.during(id, () => revokeInvitation(orgSlug, id));
    if (!(await takeAway(work, 'failedToRevoke', 'Failed to revoke invitation:'))) return;
    setSuccess({ text: t('settings.members.invitationRevoked') });
    invitations.setData((current) => current?.filter((invitation) => invitation.id !== id));
  };

  const resend = async ({ id }: Invitation) => {
    setFailure(undefined);
    try {
      await resending.during(id, () => resendInvitation(orgSlug, id));
      setSuccess({ text: t('settings.members.invitationResent') });
    } catch (error) {
      fail('failedToResend', 'Failed to resend invitation:', error);
      // Accepted meanwhile, for instance.
      if (isAlreadyGone(error)) refetch();
    }
  };

  const remove = async ({ userId, user }: OrganizationMember) => {
    const name = user?.name || user?.username || user?.email || '';
    if (removing.ids.has(userId) || !(await ask('removeDialog', 'remove', name))) return;
    const work = () => removing.during(userId, () => removeMember(orgSlug, userId));
    if (!(await takeAway(work, 'failedToRemove', 'Failed to remove member:'))) return;
    members.setData((current) => current?.filter((member) => member.userId !== userId));
  };

  const changeRole = async (userId: bigint, role: GivenRole) => {
    setFailure(undefined);
    try {
      await updateMemberRole(orgSlug, userId, role);
    } catch (error) {
      fail('failedToUpdate', 'Failed to update role:', error);
      // Somebody else has removed them.
      if (isAlreadyGone(error)) refetch();
      return;
    }
    const changed = (member: OrganizationMember) => (member.userId === userId ? { ...member, role } : member);
    members.setData((current) => current?.map(changed));
    void members.refetch();
  };

  const clearFailure = useCallback(() => setFailure(undefined), []);
  const clearSuccess = useCallback(() => setSuccess(undefined), []);
  return {
    members,
    invitations,
    failure,
    success,
    resending: resending.ids,
    revoking: revoking.ids,
    removing: removing.ids,
    invite,
    revoke,
    resend,
    remove,
    changeRole,
    clearFailure,
    clearSuccess,
  };
}
