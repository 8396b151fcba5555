// Adds or edits a credential profile of an agent.
import { type EnvProfile, getConfiguredKeys, type ProfileInput } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialFormFields } from './CredentialFormFields.tsx';
import { buildCredentialsPayload, initFormStateFromProfile } from './credential-form-state.ts';
import { getCredentialFormSpec, getEnvKeysFromSpec } from './credential-forms.ts';
import { hasInvalidCustomEnvKey } from './custom-env.ts';
import { ProfileDialog } from './ProfileDialog.tsx';

/**
 * Binds the credential form of one agent to the generic profile dialog. The spec found by the
 * agent's slug drives the initial state, the check of custom names, the payload and the fields, so
 * these must agree on the same spec. ProfileDialog holds the form state and hands it back to the
 * callbacks here, together with the profile being edited.
 */
export interface CredentialFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  agentSlug: string;
  editingProfile?: EnvProfile;
  /** Rejects when the profile could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editingProfile: EnvProfile | undefined) => Promise<void>;
  t: Translator;
}

/**
 * A new profile has no stored keys: its secrets then get neither a remove button nor a hint that a
 * value is held.
 */
const storedKeysOf = (profile: EnvProfile | undefined) => (profile ? getConfiguredKeys(profile) : []);

/**
 * The `key` remounts the dialog when the agent changes, so state built from one spec is not read
 * with another. The callbacks use the profile that the dialog passes them, held since editing
 * began, rather than the prop, which can be a newer object.
 */
export function CredentialFormDialog({ agentSlug, editingProfile, t, ...dialog }: CredentialFormDialogProps) {
  const text = (key: string) => t(`settings.agentCredentials.${key}`);
  const spec = getCredentialFormSpec(agentSlug);
  return (
    <ProfileDialog
      key={agentSlug}
      {...dialog}
      kind={`credentials ${agentSlug}`}
      editing={editingProfile}
      texts={{
        title: text(editingProfile ? 'editProfile' : 'addProfile'),
        about: text('customProfileDescription'),
        name: text('name'),
        namePlaceholder: text('namePlaceholder'),
        description: text('descriptionLabel'),
        descriptionPlaceholder: text('descriptionPlaceholder'),
        failed: text('failedToSave'),
      }}
      logLabel="Failed to save profile:"
      initial={(profile) => initFormStateFromProfile(spec, profile)}
      isInvalid={({ customEnv }) => hasInvalidCustomEnvKey(customEnv, getEnvKeysFromSpec(spec))}
      dataOf={(state, profile) => buildCredentialsPayload(spec, state, storedKeysOf(profile))}
      fields={(state, onChange, profile) => (
        <CredentialFormFields
          spec={spec}
          state={state}
          onChange={onChange}
          storedKeys={storedKeysOf(profile)}
          t={t}
        />
      )}
      t={t}
    />
  );
}
