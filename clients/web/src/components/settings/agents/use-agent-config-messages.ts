// The messages of an agent's page. A failure is shown on the page and in a toast, with its reason.
import { useMemo } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { type Outcome, useOutcome } from '../use-outcome.ts';

export interface AgentConfigMessages extends Outcome {
  /** `fallbackKey` is the catalog key of the text for a failure without one of its own. */
  reportError: (failure: unknown, fallbackKey: string) => void;
}

export function useAgentConfigMessages(t: Translator): AgentConfigMessages {
  const outcome = useOutcome();
  return useMemo(
    () => ({
      ...outcome,
      reportError(failure, fallbackKey) {
        console.error(`${fallbackKey}:`, failure);
        const text = getLocalizedErrorMessage(failure, t, t(fallbackKey));
        outcome.setError(text);
        toast.error(text);
      },
    }),
    [outcome, t],
  );
}
