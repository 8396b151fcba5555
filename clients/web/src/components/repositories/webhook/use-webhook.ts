// The webhook of one repository: how it stands at the service, and what changes it.
import { useCallback, useEffect, useState } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  deleteRepositoryWebhook,
  getRepositoryWebhookSecret,
  getRepositoryWebhookStatus,
  markRepositoryWebhookConfigured,
  registerRepositoryWebhook,
  type WebhookSecretRecord,
  type WebhookStatusRecord,
} from '@/lib/repositories/repository-client.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

export type WebhookAction = 'register' | 'delete' | 'markConfigured' | 'getSecret';

/** Belongs to one repository for its whole life. */
export function useWebhook(t: Translator, repositoryId: number, onStatusChange?: () => void) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const loads = useLatestOnly();
  const [status, setStatus] = useState<WebhookStatusRecord>();
  const [loading, setLoading] = useState(true);
  const [running, setRunning] = useState<WebhookAction>();
  const [error, setError] = useState<string>();
  /** What a person enters at the hosting service. */
  const [secret, setSecret] = useState<WebhookSecretRecord>();

  const report = useCallback(
    (failure: unknown, fallback: string) => {
      const message = getLocalizedErrorMessage(failure, t, fallback);
      setError(message);
      toast.error(message);
    },
    [t],
  );

  const load = useCallback(async () => {
    if (!orgSlug) return;
    const turn = loads.start();
    setLoading(true);
    setError(undefined);
    try {
      const next = await getRepositoryWebhookStatus(orgSlug, repositoryId);
      if (turn.accept()) setStatus(next);
    } catch (failure) {
      if (turn.wanted()) report(failure, t('common.error'));
    }
    if (turn.newest()) setLoading(false);
  }, [orgSlug, repositoryId, loads, report, t]);

  useEffect(() => {
    void load();
  }, [load]);

  const run = async (action: WebhookAction, work: () => Promise<unknown>) => {
    if (!orgSlug) return;
    setRunning(action);
    setError(undefined);
    try {
      await work();
      if (action !== 'getSecret') {
        if (action !== 'register') setSecret(undefined);
        await load();
        onStatusChange?.();
      }
    } catch (failure) {
      report(failure, t('repositories.detail.webhookFailed'));
    }
    setRunning(undefined);
  };

  return {
    status,
    loading,
    running,
    error,
    secret,
    load,
    register: () => run('register', () => registerRepositoryWebhook(orgSlug, repositoryId)),
    remove: () => run('delete', () => deleteRepositoryWebhook(orgSlug, repositoryId)),
    markConfigured: () => run('markConfigured', () => markRepositoryWebhookConfigured(orgSlug, repositoryId)),
    showSecret: () =>
      run('getSecret', async () => setSecret(await getRepositoryWebhookSecret(orgSlug, repositoryId))),
  };
}

export type Webhook = ReturnType<typeof useWebhook>;
