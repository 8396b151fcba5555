// The price of an order, as the checkout shows it.
import type { Locale } from '@/lib/i18n/locales.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { BillingCycle, PlanRecord, SeatUsageRecord } from './billing-client.ts';

export function pricePerSeat(plan: PlanRecord, cycle: BillingCycle): number {
  return cycle === 'yearly' ? plan.price_per_seat_yearly : plan.price_per_seat_monthly;
}

const PRICE = { minimumFractionDigits: 2, maximumFractionDigits: 2, useGrouping: false } as const;

export function totalText(
  plan: PlanRecord,
  cycle: BillingCycle,
  seats: number,
  locale: Locale,
  t: Translator,
): string {
  const price = (pricePerSeat(plan, cycle) * seats).toLocaleString(locale, PRICE);
  return t(`settings.billing.checkout.${cycle === 'yearly' ? 'yearlyTotal' : 'monthlyTotal'}`, { price });
}

/** How much yearly billing saves over monthly billing. */
export function annualSaving(plan: PlanRecord, seats: number): number {
  return (plan.price_per_seat_monthly * 12 - plan.price_per_seat_yearly) * seats;
}

/** The seats for a change of plan: at least those that are in use or paid for. */
export function seatsToKeep(usage: SeatUsageRecord | undefined, isPaidNow: boolean): number {
  if (!usage) return 1;
  return Math.max(1, usage.used_seats, isPaidNow ? usage.total_seats : 0);
}
