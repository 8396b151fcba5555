// The variables of an installed MCP server. A row that was removed deletes its variable.

import type { FormEvent } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { focusDialogItself } from '@/components/ui/return-focus.ts';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import {
  type InstalledMcpServer,
  listRepoMcpServers,
  updateMcpServer,
} from '@/lib/extensions/repository-mcp-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useInstall } from './add/use-install.ts';
import { EnvVarsEditor } from './EnvVarsEditor.tsx';
import { changedVariables, rowsOf } from './env-var-rows.ts';
import { serverName } from './installed-kinds.ts';

export interface EditMcpEnvVarsDialogProps {
  repositoryId: number;
  mcpServer: InstalledMcpServer;
  onClose: () => void;
  onUpdated: () => void;
}

const TEXTS = { done: 'extensions.envVarsUpdated', failed: 'extensions.failedToUpdate' };

/** Exists while it is open, for one server. */
export function EditMcpEnvVarsDialog({
  repositoryId,
  mcpServer,
  onClose,
  onUpdated,
}: EditMcpEnvVarsDialogProps) {
  const t = useTranslations();
  const [{ variables }, forget, setForm] = useInterruptedForm(`mcp-variables ${mcpServer.id}`, () => {
    const opened = rowsOf(mcpServer.env_vars);
    // Together: what was changed is told from the variables as they were when that began.
    return { variables: { opened, rows: opened } };
  });
  const { opened, rows } = variables;
  const {
    installing: saving,
    failure,
    run,
  } = useInstall({ t, texts: TEXTS, onInstalled: onUpdated, onClose });
  const { question, ...asking } = useDiscardQuestion(onClose);
  const save = (event: FormEvent) => {
    event.preventDefault();
    void run(async (org) => {
      const { id } = mcpServer;
      const scope = mcpServer.scope === 'org' ? 'org' : 'user';
      // They are sent as a whole: what a colleague has changed since this was opened must not be undone.
      const { items } = await listRepoMcpServers(org, repositoryId, { scope });
      const latest = items.find((server) => server.id === id) ?? mcpServer;
      const envVars = changedVariables(latest.env_vars, opened, rows);
      await updateMcpServer(org, repositoryId, id, { envVars });
      forget();
    });
  };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        {...asking}
        // The dialog itself: what is typed at once must not replace the first variable.
        onOpenAutoFocus={focusDialogItself}
        title={t('extensions.editEnvVars')}
        description={`${serverName(mcpServer)} — ${t('extensions.envVarsHint')}`}
      >
        <form noValidate onSubmit={save}>
          <DialogBody className="flex flex-col gap-3">
            <Notice>{failure}</Notice>
            {rows.length === 0 && <p className="text-muted-foreground">{t('extensions.noEnvVars')}</p>}
            <EnvVarsEditor rows={rows} onChange={(next) => setForm({ variables: { opened, rows: next } })} />
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {t('extensions.cancel')}
            </Button>
            <Button type="submit" loading={saving}>
              {t(saving ? 'extensions.saving' : 'extensions.save')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
      {question}
    </Dialog>
  );
}
