// The organisation's tab "members": members, invitations, and the actions on both.
import { useEffect, useState } from 'react';
import { settingsRoute } from '@/components/settings/settings-location.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { LastingNotices, PassingNotices } from '@/components/ui/PageNotices.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { FailureText } from '../FailureText.tsx';
import { OrganizationTab, type OrganizationTabProps } from '../OrganizationTab.tsx';
import { TabParts } from '../TabParts.tsx';
import { InviteDialog } from './InviteDialog.tsx';
import type { MembersFailure } from './invite-refusal.ts';
import { MembersList } from './MembersList.tsx';
import { PendingInvitations } from './PendingInvitations.tsx';
import { useMembers } from './use-members.ts';

/**
 * Puts together the members tab: notices, the list of members, the pending invitations and the
 * invite dialog. `useMembers` holds the data and the actions; this component hands them to the
 * parts and keeps for itself only whether the invite dialog is open. `confirm` is passed into that
 * hook, while the dialog it opens is rendered here from `dialogProps`, so both must come from the
 * same `useConfirmDialog` call. A success notice goes away after `NOTICE_MS`, whereas a failure
 * stays until it is dismissed or cleared.
 */
const NOTICE_MS = 5000;

export default function MembersSettingsTab({ t }: { t: Translator }) {
  return <OrganizationTab of={MembersSettings} t={t} />;
}

export function MembersSettings({ orgSlug, t }: OrganizationTabProps) {
  const router = useRouter();
  // Undefined when there is no current user; the list then marks no row as the user's own.
  const currentUserId = useCurrentUser()?.id;
  const [isInviting, setInviting] = useState(false);
  const { confirm, dialogProps } = useConfirmDialog();
  // The functions of the hook stay together in `actions`, apart from the state that is named here.
  const { members, invitations, failure, success, resending, revoking, removing, ...actions } = useMembers({
    orgSlug,
    t,
    confirm,
  });
  const text = (key: string) => t(`settings.members.${key}`);

  // Taken out of `actions` because the rest object is new at each render. As a dependency of the
  // effect it would start the timer again each time.
  const { clearSuccess } = actions;
  // Each new success gets its full time, as the cleanup stops the timer of the one before. If a
  // second arrives 3 seconds after the first, it goes at 8 seconds, not at 5. The cleanup also
  // stops the timer when the tab is left.
  useEffect(() => {
    if (!success) return;
    const timer = setTimeout(clearSuccess, NOTICE_MS);
    return () => clearTimeout(timer);
  }, [success, clearSuccess]);

  // Serves both the page's notice and the one in the invite dialog. `wayToBilling` is a condition
  // and a text key in one: without it there is no button, and with it the value names the button's
  // text under `settings.members`.
  const wayToBilling = (shown: MembersFailure | undefined) =>
    shown?.wayToBilling && (
      <Button
        type="button"
        variant="link"
        onClick={() => router.push(settingsRoute(orgSlug, { scope: 'organization', tab: 'billing' }))}
      >
        {text(shown.wayToBilling)}
      </Button>
    );
  return (
    <TabParts>
      <PassingNotices>
        <Notice tone="success" onDismiss={clearSuccess}>
          {success?.text}
        </Notice>
      </PassingNotices>
      <LastingNotices>
        <Notice actions={wayToBilling(failure)} onDismiss={actions.clearFailure}>
          {failure && <FailureText text={text(failure.text)} cause={failure.cause} t={t} />}
        </Notice>
      </LastingNotices>
      <Card
        flush
        title={text('title')}
        description={text('description')}
        actions={
          <Button type="button" size="sm" onClick={() => setInviting(true)}>
            {text('inviteMember')}
          </Button>
        }
      >
        <MembersList
          members={members}
          currentUserId={currentUserId}
          onRoleChange={actions.changeRole}
          onRemove={actions.remove}
          removing={removing}
          t={t}
        />
      </Card>
      <PendingInvitations
        invitations={invitations.data ?? []}
        resending={resending}
        revoking={revoking}
        onResend={actions.resend}
        onRevoke={actions.revoke}
        t={t}
      />
      {isInviting && (
        <InviteDialog
          onInvite={actions.invite}
          showLateFailure={actions.showRefusedInvitation}
          wayOn={wayToBilling}
          onClose={() => setInviting(false)}
          t={t}
        />
      )}
      <ConfirmDialog {...dialogProps} />
    </TabParts>
  );
}
