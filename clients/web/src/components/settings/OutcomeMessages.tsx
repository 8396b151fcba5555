// The messages of a settings page. They lie over its upper end, in view however far it is scrolled, and move nothing.
import { AlertMessage } from './AlertMessage.tsx';
import type { Outcome } from './use-outcome.ts';

/** The first thing on a page whose parts have the usual gap between them. */
export function OutcomeMessages({ error, success, setError, setSuccess }: Outcome) {
  return (
    <div className="sticky top-6 z-10 -mb-4 h-0">
      <div className="absolute right-0 -top-5 flex max-w-full flex-col items-end gap-1 *:rounded-md *:bg-background">
        <div>
          <AlertMessage type="error" message={error} onDismiss={() => setError(undefined)} />
        </div>
        <div>
          <AlertMessage type="success" message={success} onDismiss={() => setSuccess(undefined)} />
        </div>
      </div>
    </div>
  );
}
