// Creates the token with which a new machine joins the current organisation: one each time the page is opened.
import { useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { runnerApi } from '@/lib/runners/runner-api.ts';
import { mayNotCreateTokens } from '@/lib/runners/token-failure.ts';
import { useOnce } from '../use-once.ts';

export type RunnerToken =
  { kind: 'loading' } | { kind: 'ready'; token: string } | { kind: 'failed'; reason: string };

export function useRunnerToken(): RunnerToken {
  const t = useTranslations();
  const [state, setState] = useState<RunnerToken>({ kind: 'loading' });
  useOnce(async () => {
    try {
      const { token } = await runnerApi.createToken();
      setState({ kind: 'ready', token });
    } catch (error) {
      const key = mayNotCreateTokens(error)
        ? 'apiErrors.INSUFFICIENT_PERMISSIONS'
        : 'auth.onboarding.localRunner.tokenGenerationFailed';
      setState({ kind: 'failed', reason: t(key) });
    }
  });
  return state;
}
