// The messages of a settings page.
import { PassingNotices } from '@/components/ui/PageNotices.tsx';
import { AlertMessage } from './AlertMessage.tsx';
import type { Outcome } from './use-outcome.ts';

/** The first thing on a page whose parts have the usual gap between them. */
export function OutcomeMessages({ error, success, setError, setSuccess }: Outcome) {
  return (
    <PassingNotices>
      <AlertMessage type="error" message={error} onDismiss={() => setError(undefined)} />
      <AlertMessage type="success" message={success} onDismiss={() => setSuccess(undefined)} />
    </PassingNotices>
  );
}
