// Connects a new machine: takes a registration token from the service, and shows the commands that use it.
import { ShieldAlert } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { CopyField } from '@/components/ui/CopyField.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { useNewSecrets } from '@/lib/drafts/new-secrets.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { createRunnerToken } from '@/lib/runners/runner-client.ts';
import { runnerCommands } from '@/lib/runners/runner-commands.ts';
import { mayNotCreateTokens } from '@/lib/runners/token-failure.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useServerUrl } from '@/lib/session/server-url.ts';

export interface AddRunnerDialogProps {
  open: boolean;
  /**
   * Called after cancel as well as after done, so it doesn't tell whether a token was made.
   */
  onClose: () => void;
  /** The user has seen the commands; the new runner may appear soon. */
  onCreated?: () => void;
}

/** Only its buttons close it: the token is shown only once. */
export function AddRunnerDialog({ open, onClose, onCreated }: AddRunnerDialogProps) {
  const t = useTranslations('runners.addRunnerModal');
  return (
    <Dialog open={open}>
      <DialogContent title={t('title')} description={t('subtitle')} className="max-w-xl">
        <AddRunnerSteps
          onClose={onClose}
          onDone={() => {
            // Reached only through the done button, never through cancel, and runs before the
            // dialog is closed.
            onCreated?.();
            onClose();
          }}
        />
      </DialogContent>
    </Dialog>
  );
}

/** Mounted while the dialog is open. A token that the user has not closed is shown again at the next opening. */
function AddRunnerSteps({ onClose, onDone }: { onClose: () => void; onDone: () => void }) {
  const t = useTranslations();
  // The store, not this component, holds the token; that is why it outlasts the dialog until it is
  // closed there.
  const tokens = useNewSecrets('added-runner-tokens');
  // A ref and not state, because the pending request must read the value at the moment its answer
  // arrives, not the one from the render in which it began.
  const isCancelled = useRef(false);
  const { saving: loading, failure, save } = useSave();

  // Requests a token and puts it in the store; the stored token is what switches the view to the
  // commands. Failures are turned into the text that useSave gives back as failure, and the button
  // stays there for another try.
  const generate = () => {
    // Reset at each start, so that an earlier cancel can't discard the token of this request.
    isCancelled.current = false;
    return save(
      async (_turn, draftId) => {
        // The organization is read when the request is made, not when the dialog was rendered.
        const created = await createRunnerToken(currentOrgSlug(), {}, draftId);
        // An answer that comes after a cancel is not stored, so the next opening doesn't show a
        // token that the user turned away from.
        if (!isCancelled.current) tokens.add(created.token);
      },
      (error, turn) => {
        // A turn that is no longer wanted yields no message.
        if (!turn.wanted()) return undefined;
        // A missing permission gets its own text; other errors use their localized message, with
        // the internal error as the fallback.
        return mayNotCreateTokens(error)
          ? t('apiErrors.INSUFFICIENT_PERMISSIONS')
          : getLocalizedErrorMessage(error, t, t('apiErrors.INTERNAL_ERROR'));
      },
    );
  };

  // Doesn't stop a request that is already under way; it only makes generate ignore the token when
  // it arrives.
  const cancel = () => {
    isCancelled.current = true;
    onClose();
  };
  const done = () => {
    // Must happen here: a token left open in the store would be shown again at the next opening.
    tokens.close();
    onDone();
  };
  const texts = (key: string) => t(`runners.addRunnerModal.${key}`);
  // The token itself decides which step is shown; there is no separate step state to keep in line.
  // One left over from an earlier opening leads straight to the commands.
  if (tokens.secret) {
    return (
      <>
        <DialogBody>
          <Commands token={tokens.secret} />
        </DialogBody>
        <DialogFooter>
          <Button type="button" onClick={done}>
            {texts('done')}
          </Button>
        </DialogFooter>
      </>
    );
  }
  return (
    <>
      <DialogBody>
        {failure ? (
          <Notice>
            <span className="flex gap-2">
              <ShieldAlert className="mt-0.5 size-4 shrink-0" />
              {failure}
            </span>
          </Notice>
        ) : (
          <p className="text-muted-foreground">{texts('generateHint')}</p>
        )}
      </DialogBody>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={cancel}>
          {texts('cancel')}
        </Button>
        <Button type="button" autoFocus loading={loading} onClick={generate}>
          {texts(loading ? 'generating' : 'generate')}
        </Button>
      </DialogFooter>
    </>
  );
}

/**
 * How many characters of the token remain visible in the shortened command.
 */
const SHOWN_OF_TOKEN = 16;

/**
 * Builds the commands twice, with the full token and with a cut one. The install and service
 * commands use the full set only.
 */
function Commands({ token }: { token: string }) {
  const t = useTranslations('runners.addRunnerModal');
  const server = useServerUrl();
  const commands = runnerCommands(server, token);
  // A token of 40 characters becomes its first 16 followed by three dots. Only registerAndRun is
  // taken from this set, and the full command is still passed along as the value.
  const shown = runnerCommands(server, `${token.slice(0, SHOWN_OF_TOKEN)}...`);
  return (
    <div className="flex flex-col gap-5">
      <Notice tone="warning">{t('tokenWarning')}</Notice>
      <Step title={t('tokenLabel')}>
        <CopyField label={t('tokenLabel')} value={token} wrap />
      </Step>
      <Step title={t('installTitle')} hint={t('installHint')}>
        <Command caption="# macOS / Linux" value={commands.installOnUnix} />
        <Command caption="# Windows (PowerShell)" value={commands.installOnWindows} />
      </Step>
      <Step title={t('usageTitle')}>
        <Command caption="Terminal" value={commands.registerAndRun} shortened={shown.registerAndRun} />
      </Step>
      <Step title={t('serviceTitle')} hint={t('serviceHint')}>
        <Command caption="Terminal" value={commands.runAsService} />
      </Step>
    </div>
  );
}

function Step({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <div>
        <h3 className="font-medium">{title}</h3>
        {hint && <p className="text-muted-foreground text-xs">{hint}</p>}
      </div>
      {children}
    </section>
  );
}

/**
 * Without a shortened form, the field is given just the full value.
 */
function Command({ caption, value, shortened }: { caption: string; value: string; shortened?: string }) {
  return (
    <div>
      <p className="mb-1 text-muted-foreground text-xs">{caption}</p>
      <CopyField label={caption} value={value} shortened={shortened} wrap />
    </div>
  );
}
