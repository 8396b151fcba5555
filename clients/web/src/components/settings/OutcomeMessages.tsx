// The messages of a settings page.
import { PassingNotices } from '@/components/ui/PageNotices.tsx';
import { AlertMessage } from './AlertMessage.tsx';
import type { Outcome } from './use-outcome.ts';

/** Place it first on a page that has the usual gap between its parts. */
export function OutcomeMessages({ error, success, setError, setSuccess }: Outcome) {
  return (
    <PassingNotices>
      <AlertMessage type="error" message={error} onDismiss={() => setError(undefined)} />
      <AlertMessage type="success" message={success} onDismiss={() => setSuccess(undefined)} />
    </PassingNotices>
  );
}
