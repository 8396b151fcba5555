// The way in which an organisation changes to a chosen plan.
import type { BillingOverviewRecord, PlanRecord } from './billing-client.ts';

export type PlanStep =
  /** To a free plan: a request is enough. */
  | 'switch'
  /** To a more expensive plan: charged with the subscription's present payment method. */
  | 'upgrade'
  /** Paid at a payment provider. */
  | 'checkout';

export function planStep(plan: PlanRecord, overview: BillingOverviewRecord | undefined): PlanStep {
  if (plan.price_per_seat_monthly === 0) return 'switch';
  // A subscription that has ended is renewed by a new payment, whatever the plan costs.
  if (!overview || isOver(overview.status)) return 'checkout';
  return plan.price_per_seat_monthly > (overview.plan.price_per_seat_monthly ?? 0) ? 'upgrade' : 'checkout';
}

/** The subscription has ended or is frozen, so that even its own plan can be chosen. */
export function isOver(status: string): boolean {
  return status === 'frozen' || status === 'canceled';
}
