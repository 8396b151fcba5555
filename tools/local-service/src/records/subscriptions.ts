// An organisation's subscription beyond its plan: billing cycle, period, and what happens when the period ends.
import { invalid, notFound } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { memberships, type OrganizationRecord, organizations } from './accounts.ts';
import { PLANS, planOf } from './plans.ts';

export type BillingCycle = 'monthly' | 'yearly';

export interface SubscriptionRecord extends StoredRecord {
  orgId: bigint;
  billingCycle: BillingCycle;
  currentPeriodStart: string;
  currentPeriodEnd: string;
  cancelAtPeriodEnd: boolean;
  nextBillingCycle?: BillingCycle;
}

export const subscriptions = (store: Store) => store.collection<SubscriptionRecord>('subscriptions');

/** The subscription as it stands now: periods that have ended since are settled first. */
export function subscriptionOf(store: Store, org: OrganizationRecord): SubscriptionRecord {
  if (!org.subscriptionPlan) throw notFound('Subscription');
  let subscription = subscriptions(store).find(({ orgId }) => orgId === org.id) ?? subscribe(store, org.id);
  while (org.subscriptionStatus === 'active' && Date.parse(subscription.currentPeriodEnd) <= Date.now()) {
    if (subscription.cancelAtPeriodEnd) {
      organizations(store).change(org.id, { subscriptionStatus: 'canceled' });
      break;
    }
    const billingCycle = subscription.nextBillingCycle ?? subscription.billingCycle;
    subscription = subscriptions(store).change(subscription.id, {
      billingCycle,
      nextBillingCycle: undefined,
      currentPeriodStart: subscription.currentPeriodEnd,
      currentPeriodEnd: afterMonths(subscription.currentPeriodEnd, monthsOf(billingCycle)),
    });
  }
  return subscription;
}

/** Puts the organisation on a plan from now on, with at least a seat for each member. */
export function changePlan(
  store: Store,
  org: OrganizationRecord,
  planName: string,
  { billingCycle, seats = 0 }: { billingCycle?: BillingCycle; seats?: number } = {},
): OrganizationRecord {
  const plan = PLANS.find(({ name }) => name === planName);
  if (!plan) throw invalid(`There is no plan "${planName}"`);
  const before = org.subscriptionPlan ? subscriptionOf(store, org) : subscribe(store, org.id);
  const wasOver = org.subscriptionStatus !== 'active';
  const cycle = billingCycle ?? before.billingCycle;
  const now = new Date().toISOString();
  subscriptions(store).change(before.id, {
    billingCycle: cycle,
    nextBillingCycle: undefined,
    cancelAtPeriodEnd: false,
    ...(wasOver || cycle !== before.billingCycle
      ? { currentPeriodStart: now, currentPeriodEnd: afterMonths(now, monthsOf(cycle)) }
      : {}),
  });
  return organizations(store).change(org.id, {
    subscriptionPlan: plan.name,
    subscriptionStatus: 'active',
    seatCount: plan.pricePerSeatMonthly > 0 ? Math.max(seats, org.seatCount, membersOf(store, org.id)) : 0,
    updatedAt: now,
  });
}

export function seatsOf(org: OrganizationRecord): number {
  const plan = planOf(org);
  return plan.pricePerSeatMonthly > 0 ? org.seatCount : plan.maxUsers;
}

export function membersOf(store: Store, orgId: bigint): number {
  return memberships(store).filter((member) => member.orgId === orgId).length;
}

export function checkedCycle(cycle: string): BillingCycle {
  if (cycle !== 'monthly' && cycle !== 'yearly') throw invalid(`"${cycle}" is no billing cycle`);
  return cycle;
}

export function afterMonths(time: string, months: number): string {
  const date = new Date(time);
  date.setUTCMonth(date.getUTCMonth() + months);
  return date.toISOString();
}

function subscribe(store: Store, orgId: bigint): SubscriptionRecord {
  const now = new Date().toISOString();
  return subscriptions(store).add({
    orgId,
    billingCycle: 'monthly',
    currentPeriodStart: now,
    currentPeriodEnd: afterMonths(now, 1),
    cancelAtPeriodEnd: false,
  });
}

function monthsOf(cycle: BillingCycle): number {
  return cycle === 'yearly' ? 12 : 1;
}
