// What it takes to get onto a plan that somebody has chosen.
import type { BillingOverviewRecord, PlanRecord } from './billing-client.ts';

export type PlanStep =
  /** Free: the service is told, and that is it. */
  | 'switch'
  /** Dearer than the current one: charged by the way that the subscription is paid already. */
  | 'upgrade'
  /** Paid for at a payment provider. */
  | 'checkout';

export function planStep(plan: PlanRecord, overview: BillingOverviewRecord | undefined): PlanStep {
  if (plan.price_per_seat_monthly === 0) return 'switch';
  // What is over comes back by being paid for, however dear the new plan is.
  if (!overview || isOver(overview.status)) return 'checkout';
  return plan.price_per_seat_monthly > (overview.plan.price_per_seat_monthly ?? 0) ? 'upgrade' : 'checkout';
}

/** The subscription has ended or stands still, so that its plan can be chosen anew. */
export function isOver(status: string): boolean {
  return status === 'frozen' || status === 'canceled';
}
