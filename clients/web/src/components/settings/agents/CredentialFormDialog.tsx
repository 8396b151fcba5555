// Adds or edits a credential profile of an agent.
import { useState } from 'react';
import { Dialog } from '@/components/ui/Dialog.tsx';
import { type EnvProfile, getConfiguredKeys, type ProfileInput } from '@/lib/agents/env-profiles.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useDialogSave } from '../use-dialog-save.ts';
import { CredentialFormFields } from './CredentialFormFields.tsx';
import { buildCredentialsPayload, initFormStateFromProfile } from './credential-form-state.ts';
import { getCredentialFormSpec, getEnvKeysFromSpec } from './credential-forms.ts';
import { hasInvalidCustomEnvKey } from './custom-env.ts';
import { ProfileDialog } from './ProfileDialog.tsx';

export interface CredentialFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  agentSlug: string;
  editingProfile?: EnvProfile;
  /** Rejects when the profile could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editingProfile: EnvProfile | undefined) => Promise<void>;
  t: Translator;
}

export function CredentialFormDialog({ open, ...form }: CredentialFormDialogProps) {
  return (
    <Dialog open={open} onOpenChange={form.onOpenChange}>
      {/* A list that is read again behind the dialog brings the same profile as another object. */}
      {open && <CredentialForm key={`${form.agentSlug}/${form.editingProfile?.id}`} {...form} />}
    </Dialog>
  );
}

function CredentialForm({
  onOpenChange,
  agentSlug,
  editingProfile,
  onSubmit,
  t,
}: Omit<CredentialFormDialogProps, 'open'>) {
  const text = (key: string) => t(`settings.agentCredentials.${key}`);
  const spec = getCredentialFormSpec(agentSlug);
  const [profile] = useState(editingProfile);
  const [form, setForm] = useState({ name: profile?.name ?? '', description: profile?.description ?? '' });
  const [credentials, setCredentials] = useState(() => initFormStateFromProfile(spec, profile));
  const storedKeys = profile ? getConfiguredKeys(profile) : [];
  const close = () => onOpenChange(false);
  const state = useDialogSave({
    failedText: text('failedToSave'),
    logLabel: 'Failed to save profile:',
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose: close,
  });
  const save = () => {
    const data = buildCredentialsPayload(spec, credentials, storedKeys);
    void state.save(() => onSubmit({ ...form, data }, profile));
  };
  return (
    <ProfileDialog
      texts={{
        title: text(profile ? 'editProfile' : 'addProfile'),
        about: text('customProfileDescription'),
        name: text('name'),
        namePlaceholder: text('namePlaceholder'),
        description: text('descriptionLabel'),
        descriptionPlaceholder: text('descriptionPlaceholder'),
      }}
      form={form}
      onChange={setForm}
      isEditing={profile !== undefined}
      isInvalid={hasInvalidCustomEnvKey(credentials.customEnv, getEnvKeysFromSpec(spec))}
      state={state}
      onSave={save}
      onClose={close}
      t={t}
    >
      <CredentialFormFields
        spec={spec}
        state={credentials}
        onChange={setCredentials}
        storedKeys={storedKeys}
        t={t}
      />
    </ProfileDialog>
  );
}
