// What an order costs, as it is shown before it is paid.
import type { BillingCycle, PlanRecord, SeatUsageRecord } from './billing-client.ts';

export function pricePerSeat(plan: PlanRecord, cycle: BillingCycle): number {
  return cycle === 'yearly' ? plan.price_per_seat_yearly : plan.price_per_seat_monthly;
}

export function totalText(plan: PlanRecord, cycle: BillingCycle, seats: number): string {
  return `$${(pricePerSeat(plan, cycle) * seats).toFixed(2)}/${cycle === 'yearly' ? 'year' : 'month'}`;
}

/** What a year costs less when it is paid at once. */
export function annualSaving(plan: PlanRecord, seats: number): number {
  return (plan.price_per_seat_monthly * 12 - plan.price_per_seat_yearly) * seats;
}

/** The seats that another plan has to have: those that are paid for already, and one for everybody at least. */
export function seatsToKeep(usage: SeatUsageRecord | undefined, isPaidNow: boolean): number {
  if (!usage) return 1;
  return Math.max(1, usage.used_seats, isPaidNow ? usage.total_seats : 0);
}
