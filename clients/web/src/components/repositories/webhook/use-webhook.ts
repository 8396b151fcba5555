// The status of a repository's webhook, and the actions on it.
import { useState } from 'react';
import { toast } from 'sonner';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  deleteRepositoryWebhook,
  getRepositoryWebhookSecret,
  getRepositoryWebhookStatus,
  markRepositoryWebhookConfigured,
  registerRepositoryWebhook,
  type WebhookSecretRecord,
} from '@/lib/repositories/repository-client.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/**
 * Names the action under way, so that each button can tell whether the spinner is its own.
 * 'getSecret' only reads; the other three change the webhook.
 */
export type WebhookAction = 'register' | 'delete' | 'markConfigured' | 'getSecret';

export function useWebhook(t: Translator, repositoryId: number, onStatusChange?: () => void) {
  // Without a current organization the status isn't requested and run returns before doing
  // anything.
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const [running, setRunning] = useState<WebhookAction>();
  /** Why the last action was refused. */
  const [refusal, setRefusal] = useState<string>();
  /** What the user enters at the hosting service. */
  const [secret, setSecret] = useState<WebhookSecretRecord>();

  const status = useAsyncData(
    () => getRepositoryWebhookStatus(orgSlug, repositoryId),
    [orgSlug, repositoryId],
    {
      enabled: orgSlug !== '',
      keepPreviousData: true,
      onError: (failure) => toast.error(getLocalizedErrorMessage(failure, t, t('common.error'))),
    },
  );

  // Shared course of all actions: mark as running, drop the old refusal, do the work, then bring
  // the status up to date. A failure ends in the catch, so it is kept for the card and shown as a
  // toast instead of reaching the button's handler.
  const run = async (action: WebhookAction, work: () => Promise<unknown>) => {
    if (!orgSlug) return;
    setRunning(action);
    setRefusal(undefined);
    try {
      await work();
      if (action !== 'getSecret') {
        // After a delete or a finished manual setup the values on show are dropped; after a
        // register they stay.
        if (action !== 'register') setSecret(undefined);
        // Awaited before running is cleared, so the buttons stay disabled during the refetch, and
        // the caller is told only after it.
        await status.refetch();
        onStatusChange?.();
      }
    } catch (failure) {
      const reason = getLocalizedErrorMessage(failure, t, t('repositories.detail.webhookFailed'));
      // Takes precedence over a loading error in the returned error, until the next action or load
      // clears it.
      setRefusal(reason);
      toast.error(reason);
    }
    setRunning(undefined);
  };

  return {
    status: status.data,
    loading: status.loading,
    running,
    error: refusal ?? (status.error && getLocalizedErrorMessage(status.error, t, t('common.error'))),
    secret,
    load() {
      setRefusal(undefined);
      void status.refetch();
    },
    register: () => run('register', () => registerRepositoryWebhook(orgSlug, repositoryId)),
    remove: () => run('delete', () => deleteRepositoryWebhook(orgSlug, repositoryId)),
    markConfigured: () => run('markConfigured', () => markRepositoryWebhookConfigured(orgSlug, repositoryId)),
    showSecret: () =>
      run('getSecret', async () => setSecret(await getRepositoryWebhookSecret(orgSlug, repositoryId))),
  };
}

export type Webhook = ReturnType<typeof useWebhook>;
