// The settings tab of an organisation's runners: edit them, delete them, and create tokens for new ones.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useEffect, useState } from 'react';
import { toast } from 'sonner';
import { NewSecretDialog } from '@/components/ui/NewSecretDialog.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { useNewSecrets } from '@/lib/drafts/new-secrets.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { EditRunnerDialog, type RunnerChange } from './EditRunnerDialog.tsx';
import { RunnersPanel } from './RunnersPanel.tsx';

/**
 * Owns what the panel only reports: which runner is being edited, and the token that was just
 * created.
 */
export default function RunnersSettings({ t }: { t: Translator }) {
  const { clearError, fetchRunners, updateRunner, createToken } = useRunnerStore();
  // Undefined means that no dialog is open. The copy may grow old here, since the dialog looks up
  // the store's runner with the same id.
  const [editing, setEditing] = useState<CachedRunner>();
  const tokens = useNewSecrets('new-runner-tokens');
  const { saving: isGenerating, save: saveToken } = useSave();

  useEffect(() => {
    void fetchRunners();
  }, [fetchRunners]);

  // The error is cleared only after the token has been added, so a failed creation leaves it in
  // place. That failure is logged and shown as a toast, with a general text if there is no better
  // one.
  const generateToken = () =>
    saveToken(
      async (_turn, draftId) => {
        tokens.add(await createToken({}, draftId));
        clearError();
      },
      (failure) => {
        console.error('Failed to generate token:', failure);
        toast.error(getLocalizedErrorMessage(failure, t, t('common.error')));
        return undefined;
      },
    );

  // Catches nothing on purpose of the dialog: a rejection has to pass through to its form, which
  // shows the reason. `clearError` is then skipped.
  const save = async (id: number, change: RunnerChange) => {
    await updateRunner(id, change);
    clearError();
  };

  return (
    <div className="flex flex-col gap-4">
      <RunnersPanel onEdit={setEditing} onGenerateToken={generateToken} isGenerating={isGenerating} t={t} />
      {editing && (
        <EditRunnerDialog runner={editing} onClose={() => setEditing(undefined)} onSave={save} t={t} />
      )}
      {tokens.secret && (
        <NewSecretDialog
          key={tokens.secret}
          title={t('settings.runnersSection.tokenDialog.title')}
          description={t('settings.runnersSection.tokenDialog.description')}
          secret={tokens.secret}
          doneText={t('settings.runnersSection.tokenDialog.done')}
          onClose={tokens.close}
        />
      )}
    </div>
  );
}
