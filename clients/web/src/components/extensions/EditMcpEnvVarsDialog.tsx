// The variables of an installed MCP server. A row that was removed deletes its variable.

import type { FormEvent } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { focusDialogItself } from '@/components/ui/return-focus.ts';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import {
  type InstalledMcpServer,
  listRepoMcpServers,
  updateMcpServer,
} from '@/lib/extensions/repository-mcp-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { EnvVarsEditor } from './EnvVarsEditor.tsx';
import { changedVariables, rowsOf } from './env-var-rows.ts';
import { serverName } from './installed-kinds.ts';

export interface EditMcpEnvVarsDialogProps {
  repositoryId: number;
  mcpServer: InstalledMcpServer;
  onClose: () => void;
  /**
   * Called after the service has accepted the change, so that the caller can load its list again.
   */
  onUpdated: () => void;
}

/** Exists while it is open, for one server. */
export function EditMcpEnvVarsDialog({
  repositoryId,
  mcpServer,
  onClose,
  onUpdated,
}: EditMcpEnvVarsDialogProps) {
  const t = useTranslations();
  // The form holds the values, runs the saving and keeps its failure for the notice. The id in the
  // name sets the form of one server apart from that of another.
  const form = useDialogForm({
    name: `mcp-variables ${mcpServer.id}`,
    initial: () => {
      // Both start as the same array. Each edit puts a new array into rows and passes this one
      // along unchanged, so it remains the basis for the comparison on saving.
      const opened = rowsOf(mcpServer.env_vars);
      // One field: changes are told from the variables as they were when editing began.
      return { variables: { opened, rows: opened } };
    },
    failedText: t('extensions.failedToUpdate'),
    logLabel: 'Failed to update environment variables:',
    reasonOf: (error) => refusalReason(error, t, ''),
    doneText: t('extensions.envVarsUpdated'),
    onClose,
  });
  const { opened, rows } = form.values.variables;
  const { question, ...asking } = useDiscardQuestion(onClose);
  // The browser's own submission would load the page anew, so it is prevented first. The work then
  // runs inside the form's save, which receives whatever the steps throw.
  const save = (event: FormEvent) => {
    event.preventDefault();
    void form.save(async () => {
      const org = currentOrgSlug();
      const { id } = mcpServer;
      // Narrows the scope to the two values that the list call is given: anything but "org" is
      // asked for as "user".
      const scope = mcpServer.scope === 'org' ? 'org' : 'user';
      // The service takes them as a whole: what a colleague has changed meanwhile must not be undone.
      const { items } = await listRepoMcpServers(org, repositoryId, { scope });
      // If the server is no longer in the list, the one from the opening stands in, and the update
      // is still sent.
      const latest = items.find((server) => server.id === id) ?? mcpServer;
      // Three states go in: what the service holds now, what was there at the opening, and the
      // edited rows. Say it opened with A and B, the user changed A, and a colleague has added C.
      // The last two states differ in A alone, so C can be told from a variable that the user
      // removed.
      const envVars = changedVariables(latest.env_vars, opened, rows);
      await updateMcpServer(org, repositoryId, id, { envVars });
      // Reached only if the update went through, because an error in any step above leaves the
      // function before it.
      onUpdated();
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
            <Notice>{form.reason || form.failure}</Notice>
            {rows.length === 0 && <p className="text-muted-foreground">{t('extensions.noEnvVars')}</p>}
            <EnvVarsEditor
              rows={rows}
              onChange={(next) => form.change({ variables: { opened, rows: next } })}
            />
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {t('extensions.cancel')}
            </Button>
            <Button type="submit" loading={form.saving}>
              {t(form.saving ? 'extensions.saving' : 'extensions.save')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
      {question}
    </Dialog>
  );
}
