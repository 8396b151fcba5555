// The choice of server: a hosted one, or the user's own.
import { type FormEvent, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { DialogBody, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useSave } from '@/components/ui/use-save.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { PresetRow } from './PresetRow.tsx';
import {
  getPresets,
  getServerConfig,
  isValidServerUrl,
  type ServerConfig,
  saveServerConfig,
} from './server-choice.ts';

/**
 * Lets the user edit a draft of the server choice and stores it on submit. Picking a row or typing
 * changes only the draft. `connect` first checks the fields of a custom server, then has
 * `leaveSession` ask and sign out if there is a session, then saves, and closes at the end. A stop
 * at any of these steps skips the ones after it, so cancelling the question leaves both the
 * session and the stored server as they were.
 */
const LOGOUT_QUESTION =
  '切换服务器将登出当前账号，是否继续？\n\nSwitching server will log you out of the current account.';

/**
 * Signs out before the server changes; false when the user cancels. `window.confirm` would block all windows until it is
 * answered, and typed text would not reach their terminals.
 */
async function leaveSession(ask: () => Promise<boolean>): Promise<boolean> {
  // Read from the store at the moment of the call, not subscribed to, since this runs outside
  // rendering.
  const { isAuthenticated, logout } = useAuthStore.getState();
  // Without a session there is nothing to lose, so no question is asked.
  if (!isAuthenticated()) return true;
  if (!(await ask())) return false;
  // A sign-out that fails is only logged: otherwise a server that can't be reached could keep the
  // user from switching away from it.
  await logout().catch((error: unknown) => {
    console.warn('[server-switch] logout failed (proceeding anyway):', error);
  });
  return true;
}

export function ServerSettingsForm({ onClose }: { onClose: () => void }) {
  const t = useTranslations();
  // The function itself is passed, so React calls it for the first render only, and later renders
  // keep the draft.
  const [choice, setChoice] = useState<ServerConfig>(getServerConfig);
  const { saving, failure, setFailure, save } = useSave();
  // Merges into the draft, so a custom label and address survive a visit to a preset row and back.
  // It spreads the `choice` of this render: two calls in one event would lose the first, so pass
  // all fields together.
  const change = (fields: Partial<ServerConfig>) => setChoice({ ...choice, ...fields });
  const isCustom = choice.kind === 'custom';
  const { confirm, dialogProps } = useConfirmDialog({
    variant: 'warning',
    title: t('auth.loginPage.serverSettingsTitle'),
    confirmText: t('auth.loginPage.serverConnect'),
    cancelText: t('common.cancel'),
    description: LOGOUT_QUESTION,
  });

  const connect = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    // React would pass the event on to the sign-in form behind the dialog.
    event.stopPropagation();
    // Presets skip both checks. A label of spaces alone counts as empty, because it is trimmed
    // before it is stored.
    if (isCustom && !choice.customLabel.trim()) return setFailure(t('auth.loginPage.serverLabelRequired'));
    // Text without a scheme fails too: `box:8080` parses, but with `box:` as its scheme, which is
    // neither `http:` nor `https:`.
    if (isCustom && !isValidServerUrl(choice.customUrl))
      return setFailure(t('auth.loginPage.serverInvalidUrl'));
    void save(
      async (turn) => {
        // Must come before the save, as the sign-out concerns the server in use until now. After a
        // cancel the dialog stays open with the draft.
        if (!(await leaveSession(confirm))) return;
        await saveServerConfig(choice);
        // The user may have moved on during the waits above, so only the newest turn may close the
        // dialog.
        if (turn.newest()) onClose();
      },
      (error) => {
        console.warn('The choice of server was not saved:', error);
        // The text about the address serves as the fallback when the error has no message to show.
        return errorMessageOr(error, t('auth.loginPage.serverInvalidUrl'));
      },
    );
  };

  return (
    <>
      <form onSubmit={connect} noValidate>
        <DialogBody className="flex flex-col gap-2">
          <p className="mb-2 text-control text-muted-foreground">{t('auth.loginPage.serverSettingsDesc')}</p>
          {getPresets().map(({ kind, label, url }) => (
            <PresetRow
              key={kind}
              label={label}
              url={url}
              checked={choice.kind === kind}
              onSelect={() => change({ kind })}
            />
          ))}
          <PresetRow
            label={t('auth.loginPage.serverCustom')}
            url={t('auth.loginPage.serverCustomDesc')}
            checked={isCustom}
            onSelect={() => change({ kind: 'custom' })}
          />
          {isCustom && (
            <div className="flex flex-col gap-4 rounded-md border border-dashed p-4">
              <FormField label={t('auth.loginPage.serverLabel')} htmlFor="server-label">
                <Input
                  id="server-label"
                  value={choice.customLabel}
                  placeholder={t('auth.loginPage.serverLabelPlaceholder')}
                  onChange={(event) => change({ customLabel: event.target.value })}
                />
              </FormField>
              <FormField label={t('auth.loginPage.serverUrl')} htmlFor="server-url">
                <Input
                  id="server-url"
                  inputMode="url"
                  spellCheck={false}
                  value={choice.customUrl}
                  placeholder={t('auth.loginPage.serverUrlPlaceholder')}
                  onChange={(event) => change({ customUrl: event.target.value })}
                />
              </FormField>
              {failure && (
                <p role="alert" className="text-destructive text-xs">
                  {failure}
                </p>
              )}
            </div>
          )}
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="ghost" onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={saving}>
            {t('auth.loginPage.serverConnect')}
          </Button>
        </DialogFooter>
      </form>
      <ConfirmDialog {...dialogProps} />
    </>
  );
}
