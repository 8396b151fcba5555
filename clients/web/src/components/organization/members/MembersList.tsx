// The members of the organisation with their roles. Owners and the user's own row have no controls.
import { Users } from 'lucide-react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { AsyncData } from '@/components/ui/use-async-data.ts';
import { useAwaitedChoice } from '@/components/ui/use-awaited-choice.ts';
import type { OrganizationMember } from '@/lib/account/organization-api.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { SettingsRows } from '../SettingsRows.tsx';
import { RoleBadge } from './RoleBadge.tsx';
import { type GivenRole, RoleSelect } from './RoleSelect.tsx';

/**
 * Renders the members as settings rows, each with a picture, name, role and e-mail address.
 * `MembersList` works out for each row whether it is the user's own and whether it is being
 * removed, and `MemberRow` decides from this and the role which controls to show. Nothing is
 * changed here: a chosen role and a press on remove go up through the callbacks, and the new state
 * comes back in `members` and `removing`.
 */
export interface MembersListProps {
  members: AsyncData<readonly OrganizationMember[]>;
  /**
   * A number, while the ids of members are bigint. Strict equality between the two types is false
   * even for 7n and 7, so the row's id goes through `Number` first. While this is undefined, no
   * row counts as the user's own.
   */
  currentUserId: number | undefined;
  /** Settles when the service has answered. */
  onRoleChange: (userId: bigint, role: GivenRole) => Promise<void>;
  onRemove: (member: OrganizationMember) => void;
  removing: ReadonlySet<bigint>;
  t: Translator;
}

/**
 * `actions` gathers the props not named here, `onRoleChange` and `onRemove`, and is spread into
 * each row. A prop added to the list without being named here would reach the rows as well.
 */
export function MembersList({ members, currentUserId, removing, t, ...actions }: MembersListProps) {
  return (
    <SettingsRows
      label={t('settings.members.title')}
      list={members}
      keyOf={({ userId }) => String(userId)}
      empty={{ icon: <Users strokeWidth={1.5} />, title: t('settings.members.noMembers') }}
      failure={{
        title: t('settings.members.failedToLoad'),
        description: getLocalizedErrorMessage(members.error, t, ''),
      }}
      row={(member) => (
        <MemberRow
          member={member}
          isSelf={Number(member.userId) === currentUserId}
          isLeaving={removing.has(member.userId)}
          {...actions}
          t={t}
        />
      )}
    />
  );
}

/**
 * Takes the callbacks and `t` from the list's props, so that their signatures can't drift apart.
 */
interface MemberRowProps extends Pick<MembersListProps, 'onRoleChange' | 'onRemove' | 't'> {
  member: OrganizationMember;
  isSelf: boolean;
  /** The ids of those that are being removed. */
  isLeaving: boolean;
}

/**
 * Returns a fragment, as the element around each row comes from `SettingsRows`. `user` may be
 * missing, hence the optional access to its name, picture and address.
 */
function MemberRow({ member, isSelf, isLeaving, onRoleChange, onRemove, t }: MemberRowProps) {
  const { userId, role, user } = member;
  // Binds the choice to this member's id. The select shows `shownRole.value`, while the badge and
  // the check for owners go by `role` from the list, so these two change only when the list does.
  const shownRole = useAwaitedChoice(role, (next: GivenRole) => onRoleChange(userId, next));
  // Uses || so that an empty name counts as missing too: with the name '' and the username 'kim'
  // the row shows "kim". The avatar gets this value and not the translated "unknown", which isn't
  // anyone's name.
  const givenName = user?.name || user?.username;
  const name = givenName || t('common.unknown');
  const text = (key: string) => t(`settings.members.${key}`);
  return (
    <>
      <Avatar name={givenName} picture={user?.avatarUrl} className="size-8" />
      <div className="min-w-0 flex-1 basis-52">
        <p className="flex items-center gap-2">
          <span className="min-w-0 break-words font-medium">{name}</span>
          <RoleBadge role={role} />
          {isSelf && <span className="text-muted-foreground">{text('you')}</span>}
        </p>
        <p className="select-text break-words text-muted-foreground text-xs">{user?.email}</p>
      </div>
      {role !== 'owner' && !isSelf && (
        <div className="ml-auto flex items-center gap-1">
          <RoleSelect
            aria-label={`${text('inviteDialog.roleLabel')}: ${name}`}
            aria-busy={shownRole.isAwaited}
            className="w-32"
            value={shownRole.value}
            onChange={shownRole.choose}
            t={t}
          />
          <Button
            type="button"
            variant="ghost"
            size="sm"
            aria-label={`${text('remove')}: ${name}`}
            className="text-destructive hover:text-destructive"
            aria-busy={isLeaving}
            onClick={() => onRemove(member)}
          >
            {isLeaving && <Spinner size="sm" />}
            {text('remove')}
          </Button>
        </div>
      )}
    </>
  );
}
