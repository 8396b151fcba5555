// Asks what becomes of an autopilot whose circuit breaker has tripped: more iterations, or the end.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';

export interface CircuitBreakerAlertProps {
  controller: CachedAutopilotController;
  /** Minutes after which the service stops a controller that nobody answered for. */
  approvalTimeoutMin?: number;
  className?: string;
}

export function CircuitBreakerAlert(_props: CircuitBreakerAlertProps): React.ReactNode {
  return null;
}
