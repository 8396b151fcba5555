// The ways in which an agent can sign in: by itself, or with one of the user's credential profiles.
import { KeyRound, LogIn } from 'lucide-react';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { type EnvProfile, getConfiguredKeys } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getEnvKeyLabel } from './credential-forms.ts';
import { ProfileRow } from './ProfileRow.tsx';

/**
 * Lists the credential profiles of an agent below a fixed first row that stands for using none of
 * them. Exactly what is the default follows from the profiles alone: the first row is the default
 * when no profile is marked. The rows keep no state; each action is bound to its profile here and
 * goes to the owner, whose new `profiles` and `deleting` then change what is shown.
 */
export interface CredentialProfileRowsProps {
  agentSlug: string;
  profiles: readonly EnvProfile[];
  onClearDefault: () => void;
  onSetDefault: (profile: EnvProfile) => void;
  onEdit: (profile: EnvProfile) => void;
  onDelete: (profile: EnvProfile) => void;
  /** The ids of those that are being deleted. */
  deleting: ReadonlySet<number>;
  t: Translator;
}

export function CredentialProfileRows({
  agentSlug,
  profiles,
  onClearDefault,
  onSetDefault,
  onEdit,
  onDelete,
  deleting,
  t,
}: CredentialProfileRowsProps) {
  // With an empty list `some` gives false, so the first row is the default. If one of three
  // profiles is marked, that row has the tag and the first row offers to become the default, which
  // clears the mark instead of setting one.
  return (
    <GradualList
      header={
        <NoBundleRow
          isDefault={!profiles.some(({ is_default }) => is_default)}
          onSetDefault={onClearDefault}
          t={t}
        />
      }
      items={profiles}
      row={(profile) => (
        <CredentialProfileRow
          key={profile.id}
          profile={profile}
          agentSlug={agentSlug}
          onSetDefault={() => onSetDefault(profile)}
          onEdit={() => onEdit(profile)}
          onDelete={() => onDelete(profile)}
          deleting={deleting.has(profile.id)}
          t={t}
        />
      )}
    />
  );
}

/**
 * The spread passes no `onEdit` or `onDelete`, so ProfileRow leaves out those buttons: this row is
 * no profile that could be changed.
 */
function NoBundleRow(row: { isDefault: boolean; onSetDefault: () => void; t: Translator }) {
  const text = (key: string) => row.t(`settings.agentCredentials.${key}`);
  return (
    <ProfileRow icon={<LogIn />} name={text('noBundleLabel')} {...row}>
      <p className="text-muted-foreground text-xs">{text('noBundleHint')}</p>
    </ProfileRow>
  );
}

interface CredentialProfileRowProps {
  profile: EnvProfile;
  agentSlug: string;
  onSetDefault: () => void;
  onEdit: () => void;
  onDelete: () => void;
  deleting: boolean;
  t: Translator;
}

/**
 * `actions` holds the three callbacks and `deleting`, which ProfileRow takes under the same names.
 * A prop added to this interface would be passed on with them.
 */
function CredentialProfileRow({ profile, agentSlug, t, ...actions }: CredentialProfileRowProps) {
  const text = (key: string) => t(`settings.agentCredentials.${key}`);
  // Only the names of the variables are turned into labels; no value is shown. Two keys give two
  // labels joined by a comma, none gives the text for a profile without configuration.
  const labels = getConfiguredKeys(profile).map((key) => getEnvKeyLabel(agentSlug, key, t));
  return (
    <ProfileRow icon={<KeyRound />} name={profile.name} isDefault={profile.is_default} t={t} {...actions}>
      {profile.description && (
        <p className="break-words text-muted-foreground text-xs">{profile.description}</p>
      )}
      <p className="break-words text-muted-foreground text-xs">
        {labels.length > 0 ? `${text('configured')}: ${labels.join(', ')}` : text('notConfigured')}
      </p>
    </ProfileRow>
  );
}
