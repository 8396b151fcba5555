/*
 * Checks the billing rules that need neither a page nor a service: which way a chosen plan is
 * taken, what an order costs, how many seats it keeps and how a status looks. Small builders make
 * records with just the fields a rule reads, and tables of cases feed them to the functions.
 * Totals are formatted with the real English and German catalogs, so a change of those texts can
 * fail here too.
 */
import { expect, it } from 'vitest';
import type { BillingOverviewRecord, PlanRecord, SeatUsageRecord } from '@/lib/billing/billing-client.ts';
import { annualSaving, seatsToKeep, totalText } from '@/lib/billing/checkout-price.ts';
import { planStep } from '@/lib/billing/plan-step.ts';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import german from '@/messages/de/settings.json' with { type: 'json' };
import settings from '@/messages/en/settings.json' with { type: 'json' };
import { getUsagePercent, statusLook } from './plan-looks.ts';
import { seatBarPercent, seatCountOf } from './seat-count.ts';

const plan = (price_per_seat_monthly: number, price_per_seat_yearly = 0) =>
  ({ price_per_seat_monthly, price_per_seat_yearly }) as PlanRecord;
/**
 * The casts allow a subscription with only a price and a status, the two things these cases vary.
 */
const on = (price: number, status = 'active') =>
  ({ plan: plan(price), status }) as Partial<BillingOverviewRecord> as BillingOverviewRecord;

it.each([
  ['a free plan', plan(0), on(20), 'switch'],
  ['a dearer plan', plan(30), on(20), 'upgrade'],
  ['a cheaper plan', plan(10), on(20), 'checkout'],
  ['the same price', plan(20), on(20), 'checkout'],
  ['a first plan', plan(10), undefined, 'checkout'],
  ['a dearer plan after the end', plan(30), on(20, 'frozen'), 'checkout'],
  ['a dearer plan after a cancellation', plan(30), on(20, 'canceled'), 'checkout'],
])('%s is taken the right way', (_what, chosen, overview, step) => {
  expect(planStep(chosen, overview)).toBe(step);
});

it('adds up an order', () => {
  const english = createTranslator(settings);
  expect(totalText(plan(20, 200), 'yearly', 3, 'en', english)).toBe('$600.00/year');
  expect(totalText(plan(19.99), 'monthly', 3, 'en', english)).toBe('$59.97/month');
  expect(totalText(plan(19.99), 'monthly', 3, 'de', createTranslator(german))).toBe('59,97 $/Monat');
  // Twelve months at 20 are 240, against 200 for the year: 40 saved per seat, 120 for three.
  expect(annualSaving(plan(20, 200), 3)).toBe(120);
});

it.each([
  [3, -1, 0],
  [0, 0, 100],
  [95, 100, 95],
  [150, 100, 100],
])('%d of %d fills the bar to %d %%', (used, max, percent) => {
  expect(getUsagePercent(used, max)).toBe(percent);
});

it.each([
  ['12', 12],
  ['2.7', 2],
  ['0', 1],
  ['-4', 1],
  ['', 1],
])('"%s" means %d seats', (typed, count) => {
  expect(seatCountOf(typed)).toBe(count);
});

it('keeps the seats that are taken or paid for', () => {
  const usage = { used_seats: 4, total_seats: 9, max_seats: 50 } as SeatUsageRecord;
  // In turn: the 9 seats paid for, the 4 taken, and 1 when the usage isn't known.
  expect([seatsToKeep(usage, true), seatsToKeep(usage, false), seatsToKeep(undefined, true)]).toEqual([
    9, 4, 1,
  ]);
  expect(seatBarPercent({ ...usage, max_seats: -1 })).toBe(0);
});

it('shows an unknown status as it is, as something wrong', () => {
  const t = createTranslator({ settings: { billingPage: { past_due: 'Überfällig' } } });
  expect(statusLook('past_due', t)).toEqual({ label: 'Überfällig', tone: 'warning' });
  expect(statusLook('on_trial', t)).toEqual({ label: 'On_trial', tone: 'destructive' });
  // Every plain object inherits 'constructor', so this name would find something in the table if
  // inherited keys counted.
  expect(statusLook('constructor', t)).toEqual({ label: 'Constructor', tone: 'destructive' });
});
