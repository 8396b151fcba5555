// Adds or edits a group of runtime variables, which are no secrets.
import type { EnvProfile, ProfileInput } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CustomEnvSection } from './CustomEnvSection.tsx';
import { hasInvalidCustomEnvKey } from './custom-env.ts';
import { ProfileDialog } from './ProfileDialog.tsx';
import { entriesOf, runtimeData } from './runtime-variables.ts';

/**
 * Sets up the generic profile dialog for runtime variables, whose whole content is one list of
 * entries. ProfileDialog holds that list: `entriesOf` makes it from the group being edited, the
 * editor changes it, and `runtimeData` turns it into the data to be saved. An invalid name blocks
 * saving.
 */
export interface RuntimeBundleDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  agentSlug: string;
  editingBundle?: EnvProfile;
  /** Rejects when the group could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editingBundle: EnvProfile | undefined) => Promise<void>;
  t: Translator;
}

/**
 * No other field of this form claims a name, so both the check before saving and the editor get an
 * empty set. They must get the same names, or a row could show a problem that doesn't block
 * saving.
 */
const EMPTY_DECLARED_KEYS: ReadonlySet<string> = new Set();

/**
 * The agent's slug goes into `kind` only, since the content doesn't depend on a spec of the agent.
 * The values are shown as plain text through `valueType`.
 */
export function RuntimeBundleDialog({ agentSlug, editingBundle, t, ...dialog }: RuntimeBundleDialogProps) {
  const text = (key: string) => t(`settings.agentConfig.runtimeBundles.${key}`);
  return (
    <ProfileDialog
      {...dialog}
      kind={`runtime-variables ${agentSlug}`}
      editing={editingBundle}
      texts={{
        title: text(editingBundle ? 'editTitle' : 'addTitle'),
        about: text('formDescription'),
        name: text('name'),
        namePlaceholder: text('namePlaceholder'),
        description: text('descriptionLabel'),
        descriptionPlaceholder: text('descriptionPlaceholder'),
        failed: text('saveFailed'),
      }}
      logLabel="Failed to save runtime bundle:"
      initial={entriesOf}
      isInvalid={(entries) => hasInvalidCustomEnvKey(entries, EMPTY_DECLARED_KEYS)}
      dataOf={runtimeData}
      fields={(entries, onChange) => (
        <CustomEnvSection
          title={text('envTitle')}
          hint={text('envHint')}
          entries={entries}
          declaredKeys={EMPTY_DECLARED_KEYS}
          onChange={onChange}
          valueType="text"
          t={t}
        />
      )}
      t={t}
    />
  );
}
