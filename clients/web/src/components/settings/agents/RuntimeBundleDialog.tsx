// Adds or edits a group of runtime variables, which are no secrets.
import { useState } from 'react';
import { Dialog } from '@/components/ui/Dialog.tsx';
import type { EnvProfile, ProfileInput } from '@/lib/agents/env-profiles.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useDialogSave } from '../use-dialog-save.ts';
import { CustomEnvSection } from './CustomEnvSection.tsx';
import { hasInvalidCustomEnvKey } from './custom-env.ts';
import { ProfileDialog } from './ProfileDialog.tsx';
import { entriesOf, runtimeData } from './runtime-variables.ts';

export interface RuntimeBundleDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  editingBundle?: EnvProfile;
  /** Rejects when the group could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editingBundle: EnvProfile | undefined) => Promise<void>;
  t: Translator;
}

const EMPTY_DECLARED_KEYS: ReadonlySet<string> = new Set();

export function RuntimeBundleDialog({ open, ...form }: RuntimeBundleDialogProps) {
  return (
    <Dialog open={open} onOpenChange={form.onOpenChange}>
      {open && <RuntimeBundleForm key={form.editingBundle?.id} {...form} />}
    </Dialog>
  );
}

function RuntimeBundleForm({
  onOpenChange,
  editingBundle,
  onSubmit,
  t,
}: Omit<RuntimeBundleDialogProps, 'open'>) {
  const text = (key: string) => t(`settings.agentConfig.runtimeBundles.${key}`);
  const [bundle] = useState(editingBundle);
  const [form, setForm] = useState({ name: bundle?.name ?? '', description: bundle?.description ?? '' });
  const [entries, setEntries] = useState(() => entriesOf(bundle));
  const close = () => onOpenChange(false);
  const state = useDialogSave({
    failedText: text('saveFailed'),
    logLabel: 'Failed to save runtime bundle:',
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose: close,
  });
  return (
    <ProfileDialog
      texts={{
        title: text(bundle ? 'editTitle' : 'addTitle'),
        about: text('formDescription'),
        name: text('name'),
        namePlaceholder: text('namePlaceholder'),
        description: text('descriptionLabel'),
        descriptionPlaceholder: text('descriptionPlaceholder'),
      }}
      form={form}
      onChange={setForm}
      isEditing={bundle !== undefined}
      isInvalid={hasInvalidCustomEnvKey(entries, EMPTY_DECLARED_KEYS)}
      state={state}
      onSave={() => void state.save(() => onSubmit({ ...form, data: runtimeData(entries) }, bundle))}
      onClose={close}
      t={t}
    >
      <CustomEnvSection
        title={text('envTitle')}
        hint={text('envHint')}
        entries={entries}
        declaredKeys={EMPTY_DECLARED_KEYS}
        onChange={setEntries}
        valueType="text"
        t={t}
      />
    </ProfileDialog>
  );
}
