// The organisation's tab "api-keys": keys with which outside services use the organisation's resources.
import { KeyRound } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { NewSecretDialog } from '@/components/ui/NewSecretDialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { LastingNotices } from '@/components/ui/PageNotices.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useNewSecrets } from '@/lib/drafts/new-secrets.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  type ApiKey,
  type ApiKeyEdit,
  createApiKey,
  listApiKeys,
  type NewApiKey,
  revokeApiKey,
  updateApiKey,
} from '@/lib/organization/api-key-client.ts';
import { withChangedNames } from '@/lib/requests/changed-fields.ts';
import { FailureText } from '../FailureText.tsx';
import { OrganizationTab, type OrganizationTabProps } from '../OrganizationTab.tsx';
import { SettingsRows } from '../SettingsRows.tsx';
import { TabParts } from '../TabParts.tsx';
import { APIKeyCard } from './APIKeyCard.tsx';
import { CreateAPIKeyDialog } from './CreateAPIKeyDialog.tsx';
import { EditAPIKeyDialog } from './EditAPIKeyDialog.tsx';

/**
 * Shows the API keys of an organisation and carries out what can be done with them: making,
 * editing and revoking. One state value decides whether the create or the edit dialog is mounted.
 * Both hand their input to a function here, which calls the service and throws a failure on, so
 * that the dialog's form hears of it as well as the page. A known result is written into the list
 * at once, and a refetch then brings the service's own state. A new secret goes from `create`
 * through `newKeys` into a separate dialog, which doesn't depend on the form still being there.
 */
export default function APIKeysSettingsTab({ t }: { t: Translator }) {
  return <OrganizationTab of={APIKeysSettings} t={t} />;
}

/**
 * A single value instead of two flags, so the two dialogs can't be open together. The edit variant
 * holds the key as it was when its dialog was opened. A later refetch of the list doesn't replace
 * it, and `save` relies on that older state for its comparison.
 */
type OpenDialog = { kind: 'create' } | { kind: 'edit'; apiKey: ApiKey };

export function APIKeysSettings({ orgSlug, t }: OrganizationTabProps) {
  // `text` is a key under `settings.apiKeys`, limited to three so that the lookup below finds a
  // text for it. The cause is kept as it was thrown, and `FailureText` gets both.
  const [failure, setFailure] = useState<{
    text: 'createFailed' | 'updateFailed' | 'revokeFailed';
    cause: unknown;
  }>();
  const [dialog, setDialog] = useState<OpenDialog>();
  // The secret is also the React key of its dialog, so when another one follows, a fresh dialog is
  // mounted and no state of the previous one carries over.
  const newKeys = useNewSecrets('new-api-keys');
  const createButton = useRef<HTMLButtonElement>(null);
  const { confirm, dialogProps } = useConfirmDialog();
  // Holds ids, not rows, so a row is still recognised as busy after a refetch has replaced its
  // object.
  const revoking = useBusyItems<bigint>();
  const text = (key: string) => t(`settings.apiKeys.${key}`);

  const keys = useAsyncData<readonly ApiKey[]>(async () => (await listApiKeys(orgSlug)).items, [orgSlug], {
    keepPreviousData: true,
    renewal: { onReturn: true },
    onError: (error) => console.error('Failed to load API keys:', error),
  });

  const closeDialog = () => setDialog(undefined);

  // The error is thrown again after it is noted, because the form in the dialog takes a settled
  // promise for success.
  const create = async (input: NewApiKey, draftId: string) => {
    setFailure(undefined);
    try {
      // Only the secret is taken from the answer. The row of the new key comes with the refetch
      // below.
      newKeys.add((await createApiKey(orgSlug, input, draftId)).rawKey);
    } catch (error) {
      setFailure({ text: 'createFailed', cause: error });
      throw error;
    } finally {
      // Runs after a failure too: a request whose answer was lost may still have made the key. It
      // isn't awaited, so the dialog needn't wait for the list.
      void keys.refetch();
    }
  };

  // Merges three states: the key as it was opened, as the service has it now, and the fields
  // changed in the dialog. Example: opened with the name "CI" and enabled, since switched off by a
  // colleague, and renamed here to "Deploy". The spread below then gives "Deploy" with `isEnabled`
  // false.
  const save = async (opened: ApiKey, change: Partial<ApiKeyEdit>) => {
    const { id } = opened;
    setFailure(undefined);
    try {
      // The service takes a key as a whole: what was not changed here is sent as it is by now, or a key that a colleague
      // has just switched off would be on again.
      const latest = (await listApiKeys(orgSlug)).items.find((key) => key.id === id);
      // A key that is no longer listed falls back to its opened state, and the update is still
      // sent, so the service decides and its refusal reaches the dialog.
      const current = latest ?? opened;
      const { name, description, isEnabled } = { ...current, ...change };
      // Scopes are a list, so a plain spread would overwrite a colleague's change to another
      // scope. The helper therefore gets the current, the opened and the chosen list; untouched
      // scopes count as chosen as they were opened.
      const scopes = withChangedNames(current.scopes, opened.scopes, change.scopes ?? opened.scopes);
      const changed = await updateApiKey(orgSlug, id, {
        name,
        description,
        scopes,
        // The service keeps the last permissions of a key, so one that has lost all of them is switched off.
        isEnabled: isEnabled && scopes.length > 0,
      });
      // The row takes the service's answer at once, without waiting for the refetch. While no list
      // is loaded, `shown` is undefined and stays so.
      keys.setData((shown) => shown?.map((key) => (key.id === id ? changed : key)));
    } catch (error) {
      setFailure({ text: 'updateFailed', cause: error });
      throw error;
    } finally {
      void keys.refetch();
    }
  };

  // Asks first, and changes nothing when the answer is no. Failures end here and aren't thrown on,
  // since the row that calls this doesn't wait for the result.
  const revoke = async ({ id, name }: ApiKey) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: text('revokeDialog.title'),
      subject: name,
      description: text('revokeDialog.description'),
      confirmText: text('revokeDialog.revoke'),
      cancelText: text('revokeDialog.cancel'),
    });
    if (!confirmed) return;
    setFailure(undefined);
    try {
      await revoking.during(id, () => revokeApiKey(orgSlug, id));
    } catch (error) {
      // A colleague may have deleted it.
      if (!isAlreadyGone(error)) {
        console.error('Failed to revoke API key:', error);
        setFailure({ text: 'revokeFailed', cause: error });
        // The row stays as it was, since the outcome is unknown; the refetch shows what really
        // holds.
        void keys.refetch();
        return;
      }
    }
    // Reached after a success and also when the key was already gone. The row is shown as disabled
    // rather than taken out, and the refetch settles whether it stays in the list.
    keys.setData((current) => current?.map((key) => (key.id === id ? { ...key, isEnabled: false } : key)));
    void keys.refetch();
  };

  return (
    <TabParts>
      <LastingNotices>
        <Notice onDismiss={() => setFailure(undefined)}>
          {failure && <FailureText text={text(failure.text)} cause={failure.cause} t={t} />}
        </Notice>
      </LastingNotices>
      <Card
        flush
        title={text('title')}
        description={text('description')}
        actions={
          <Button ref={createButton} type="button" size="sm" onClick={() => setDialog({ kind: 'create' })}>
            {text('createKey')}
          </Button>
        }
      >
        <SettingsRows
          label={text('title')}
          list={keys}
          keyOf={({ id }) => String(id)}
          empty={{ icon: <KeyRound strokeWidth={1.5} />, title: text('noKeys') }}
          failure={{
            title: text('loadError'),
            description: getLocalizedErrorMessage(keys.error, t, ''),
          }}
          row={(apiKey) => (
            <APIKeyCard
              apiKey={apiKey}
              onEdit={() => setDialog({ kind: 'edit', apiKey })}
              onRevoke={() => void revoke(apiKey)}
              revoking={revoking.ids.has(apiKey.id)}
              t={t}
            />
          )}
        />
      </Card>
      {dialog?.kind === 'create' && <CreateAPIKeyDialog onCreate={create} onClose={closeDialog} t={t} />}
      {dialog?.kind === 'edit' && (
        <EditAPIKeyDialog apiKey={dialog.apiKey} onSave={save} onClose={closeDialog} t={t} />
      )}
      {newKeys.secret && (
        // The dialog that asked for it is gone.
        <NewSecretDialog
          key={newKeys.secret}
          title={text('secretDialog.title')}
          description={text('secretDialog.description')}
          secret={newKeys.secret}
          doneText={text('secretDialog.done')}
          returnTo={createButton}
          onClose={newKeys.close}
        />
      )}
      <ConfirmDialog {...dialogProps} />
    </TabParts>
  );
}
