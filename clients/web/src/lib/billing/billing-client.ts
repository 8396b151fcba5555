// An organisation's subscription: plan, seats, usage and payment. A maximum of -1 means that there is no limit.

import {
  type BillingOverview,
  BillingService,
  type CheckoutStatus,
  type CreateCheckoutResponse,
  type DeploymentInfo,
  type Plan,
  type SeatUsage,
  type Subscription,
} from '@corvantile/schema/billing';
import { call } from '@/lib/requests/service-call.ts';

/**
 * Asks the billing service about an organisation's subscription and turns the replies into plain
 * records with snake-case names. The calls send the organisation's slug, await the reply and pass
 * it through a converter or pick a few fields from it. Converters also settle what happens when a
 * part of the reply is missing. Nothing is cached here, so each call is a new request and callers
 * hold the results themselves.
 */
export type BillingCycle = 'monthly' | 'yearly';

export interface PlanRecord {
  id: number;
  /** The plan's key, by which it is chosen. */
  name: string;
  display_name: string;
  price_per_seat_monthly: number;
  price_per_seat_yearly: number;
  included_pod_minutes: number;
  price_per_extra_minute: number;
  /**
   * A limit has to be tested for -1 before it is compared with a count: 3 users against a limit of
   * -1 would otherwise look like too many.
   */
  max_users: number;
  max_runners: number;
  max_repositories: number;
  max_concurrent_pods: number;
  is_active: boolean;
}

export interface SubscriptionRecord {
  id: number;
  organization_id: number;
  plan_id: number;
  status: string;
  /**
   * Any text in a record, while requests accept only a `BillingCycle`, so a value from here has to
   * be narrowed before it is sent back.
   */
  billing_cycle: string;
  /**
   * Times are passed on as the text that the service sent, without parsing.
   */
  current_period_start: string;
  current_period_end: string;
  /**
   * Present only when the reply contains the plan itself; `plan_id` is there either way.
   */
  plan?: PlanRecord;
  payment_provider: string;
  payment_method: string;
  auto_renew: boolean;
  cancel_at_period_end: boolean;
  seat_count: number;
  stripe_customer_id: string;
  stripe_subscription_id: string;
  lemonsqueezy_customer_id: string;
  lemonsqueezy_subscription_id: string;
  frozen_at: string;
  downgrade_to_plan: string;
  next_billing_cycle: string;
}

/**
 * Puts each count beside its limit, such as `runners` and `max_runners`, so usage can be judged
 * without the plan. Pod minutes are measured against the included ones.
 */
export interface BillingUsageRecord {
  pod_minutes: number;
  included_pod_minutes: number;
  users: number;
  max_users: number;
  runners: number;
  max_runners: number;
  repositories: number;
  max_repositories: number;
}

export interface BillingOverviewRecord {
  /** Without any field when the organisation has no plan. */
  plan: Partial<PlanRecord>;
  status: string;
  billing_cycle: string;
  current_period_start: string;
  current_period_end: string;
  cancel_at_period_end: boolean;
  /**
   * Without any field when the reply has no usage. A count can thus be undefined, which is not the
   * same as 0.
   */
  usage: Partial<BillingUsageRecord>;
}

/**
 * All of these come ready from the service. None is worked out from the others here, not even
 * `can_add_seats`.
 */
export interface SeatUsageRecord {
  total_seats: number;
  used_seats: number;
  available_seats: number;
  max_seats: number;
  can_add_seats: boolean;
}

export interface DeploymentInfoRecord {
  /** "global" or "cn". */
  deployment_type: string;
  available_providers: string[];
}

/**
 * The type does not tie the optional fields to `order_type`, so the caller has to give those that
 * its kind of order needs.
 */
export interface CheckoutInput {
  order_type: 'subscription' | 'plan_upgrade' | 'seat_purchase';
  plan_name?: string;
  billing_cycle?: BillingCycle;
  seats?: number;
  provider?: string;
  success_url?: string;
  cancel_url?: string;
}

/** An order is paid on the provider's page or by scanning a QR code. */
export interface CheckoutRecord {
  order_no: string;
  session_id: string;
  session_url: string;
  qr_code_url: string;
  expires_at: string;
  /**
   * Left out altogether when the reply names no provider.
   */
  provider?: string;
}

export interface CheckoutStatusRecord {
  order_no: string;
  /** "succeeded" when it is paid. */
  status: string;
  order_type: string;
  /**
   * Passed on as sent, without rounding or a change of unit, and to be read together with
   * `currency`.
   */
  amount: number;
  currency: string;
  created_at: string;
  paid_at: string;
}

/**
 * `Number` makes the id a plain number, which is exact up to 9007199254740991.
 */
export function fromProtoPlan(plan: Plan): PlanRecord {
  return {
    id: Number(plan.id),
    name: plan.name,
    display_name: plan.displayName,
    price_per_seat_monthly: plan.pricePerSeatMonthly,
    price_per_seat_yearly: plan.pricePerSeatYearly,
    included_pod_minutes: plan.includedPodMinutes,
    price_per_extra_minute: plan.pricePerExtraMinute,
    max_users: plan.maxUsers,
    max_runners: plan.maxRunners,
    max_repositories: plan.maxRepositories,
    max_concurrent_pods: plan.maxConcurrentPods,
    is_active: plan.isActive,
  };
}

/**
 * Copies the flat fields first and adds the nested plan afterwards, converted by `fromProtoPlan`
 * like the plans of the list.
 */
export function fromProtoSubscription(subscription: Subscription): SubscriptionRecord {
  const record: SubscriptionRecord = {
    id: Number(subscription.id),
    organization_id: Number(subscription.organizationId),
    plan_id: Number(subscription.planId),
    status: subscription.status,
    billing_cycle: subscription.billingCycle,
    current_period_start: subscription.currentPeriodStart,
    current_period_end: subscription.currentPeriodEnd,
    payment_provider: subscription.paymentProvider,
    payment_method: subscription.paymentMethod,
    auto_renew: subscription.autoRenew,
    cancel_at_period_end: subscription.cancelAtPeriodEnd,
    seat_count: subscription.seatCount,
    stripe_customer_id: subscription.stripeCustomerId,
    stripe_subscription_id: subscription.stripeSubscriptionId,
    lemonsqueezy_customer_id: subscription.lemonsqueezyCustomerId,
    lemonsqueezy_subscription_id: subscription.lemonsqueezySubscriptionId,
    frozen_at: subscription.frozenAt,
    downgrade_to_plan: subscription.downgradeToPlan,
    next_billing_cycle: subscription.nextBillingCycle,
  };
  // Set only when there is a plan, so that the record otherwise has no `plan` key at all, not even
  // one holding undefined.
  if (subscription.plan) record.plan = fromProtoPlan(subscription.plan);
  return record;
}

/**
 * Accepts only a usage that is present; `fromProtoOverview` tests for that before it calls.
 */
function fromProtoUsage(usage: NonNullable<BillingOverview['usage']>): BillingUsageRecord {
  return {
    pod_minutes: usage.podMinutes,
    included_pod_minutes: usage.includedPodMinutes,
    users: usage.users,
    max_users: usage.maxUsers,
    runners: usage.runners,
    max_runners: usage.maxRunners,
    repositories: usage.repositories,
    max_repositories: usage.maxRepositories,
  };
}

/**
 * A missing plan or usage becomes an empty object, so `overview.plan.name` can be read without a
 * test and then gives undefined.
 */
export function fromProtoOverview(overview: BillingOverview): BillingOverviewRecord {
  return {
    plan: overview.plan ? fromProtoPlan(overview.plan) : {},
    status: overview.status,
    billing_cycle: overview.billingCycle,
    current_period_start: overview.currentPeriodStart,
    current_period_end: overview.currentPeriodEnd,
    cancel_at_period_end: overview.cancelAtPeriodEnd,
    usage: overview.usage ? fromProtoUsage(overview.usage) : {},
  };
}

export function fromProtoSeatUsage(usage: SeatUsage): SeatUsageRecord {
  return {
    total_seats: usage.totalSeats,
    used_seats: usage.usedSeats,
    available_seats: usage.availableSeats,
    max_seats: usage.maxSeats,
    can_add_seats: usage.canAddSeats,
  };
}

export function fromProtoDeployment(info: DeploymentInfo): DeploymentInfoRecord {
  // `||` also replaces an empty text by 'global', which `??` would let through.
  return { deployment_type: info.deploymentType || 'global', available_providers: info.availableProviders };
}

function fromProtoCheckout(checkout: CreateCheckoutResponse): CheckoutRecord {
  const record: CheckoutRecord = {
    order_no: checkout.orderNo,
    session_id: checkout.sessionId,
    session_url: checkout.sessionUrl,
    qr_code_url: checkout.qrCodeUrl,
    expires_at: checkout.expiresAt,
  };
  // An empty provider is treated like a missing one.
  if (checkout.provider) record.provider = checkout.provider;
  return record;
}

export function fromProtoCheckoutStatus(status: CheckoutStatus): CheckoutStatusRecord {
  return {
    order_no: status.orderNo,
    status: status.status,
    order_type: status.orderType,
    amount: status.amount,
    currency: status.currency,
    created_at: status.createdAt,
    paid_at: status.paidAt,
  };
}

export async function getOverviewConnect(orgSlug: string): Promise<BillingOverviewRecord> {
  const reply = await call(BillingService.method.getOverview, { orgSlug });
  return fromProtoOverview(reply);
}

export async function listPlansConnect(orgSlug: string): Promise<PlanRecord[]> {
  const reply = await call(BillingService.method.listPlans, { orgSlug });
  // Keeps the order of the reply and filters nothing, so an inactive plan in it stays and can be
  // told only by `is_active`.
  return reply.items.map(fromProtoPlan);
}

export async function getDeploymentInfoConnect(orgSlug: string): Promise<DeploymentInfoRecord> {
  const reply = await call(BillingService.method.getDeploymentInfo, { orgSlug });
  return fromProtoDeployment(reply);
}

/**
 * `planName` is the `name` of a plan record, not its `display_name`.
 */
export async function createSubscriptionConnect(
  orgSlug: string,
  planName: string,
  billingCycle: BillingCycle,
): Promise<SubscriptionRecord> {
  const reply = await call(BillingService.method.createSubscription, { orgSlug, planName, billingCycle });
  return fromProtoSubscription(reply);
}

export async function updateSubscriptionConnect(
  orgSlug: string,
  planName: string,
): Promise<SubscriptionRecord> {
  const reply = await call(BillingService.method.updateSubscription, { orgSlug, planName });
  return fromProtoSubscription(reply);
}

/** Ends the subscription now, or at the end of the paid period. */
export async function requestCancelSubscriptionConnect(
  orgSlug: string,
  immediate: boolean,
): Promise<{ immediate: boolean; current_period_end: string }> {
  const reply = await call(BillingService.method.requestCancelSubscription, { orgSlug, immediate });
  // The flag comes from the reply and not from the argument, so the caller learns what the service
  // has settled on.
  return { immediate: reply.immediate, current_period_end: reply.currentPeriodEnd };
}

export async function reactivateSubscriptionConnect(orgSlug: string): Promise<SubscriptionRecord> {
  const reply = await call(BillingService.method.reactivateSubscription, { orgSlug });
  return fromProtoSubscription(reply);
}

/**
 * Handles its request and reply just as `updateSubscriptionConnect` does; only the service method
 * differs.
 */
export async function upgradeSubscriptionConnect(
  orgSlug: string,
  planName: string,
): Promise<SubscriptionRecord> {
  const reply = await call(BillingService.method.upgradeSubscription, { orgSlug, planName });
  return fromProtoSubscription(reply);
}

/**
 * The reply tells the current cycle apart from the next one and gives the date of the change, so a
 * caller should not show the requested cycle as already in force.
 */
export async function changeBillingCycleConnect(
  orgSlug: string,
  billingCycle: BillingCycle,
): Promise<{ current_cycle: string; next_cycle: string; effective_date: string }> {
  const reply = await call(BillingService.method.changeBillingCycle, { orgSlug, billingCycle });
  return {
    current_cycle: reply.currentCycle,
    next_cycle: reply.nextCycle,
    effective_date: reply.effectiveDate,
  };
}

export async function getSeatUsageConnect(orgSlug: string): Promise<SeatUsageRecord> {
  const reply = await call(BillingService.method.getSeatUsage, { orgSlug });
  return fromProtoSeatUsage(reply);
}

/** `seats` is the number of seats to add. */
export async function purchaseSeatsConnect(
  orgSlug: string,
  seats: number,
  draftId?: string,
): Promise<SeatUsageRecord | undefined> {
  // The draft id is the third argument of `call` and no field of the request.
  const reply = await call(BillingService.method.purchaseSeats, { orgSlug, seats }, draftId);
  // Undefined means that the reply had no seat usage, not that the purchase failed, since a failed
  // call rejects. The new numbers can then be had from `getSeatUsageConnect`.
  return reply.seats && fromProtoSeatUsage(reply.seats);
}

/**
 * Gives an order that is still to be paid. Its `order_no` is what `getCheckoutStatusConnect` asks
 * with, so the caller has to keep it until then.
 */
export async function createCheckoutConnect(orgSlug: string, input: CheckoutInput): Promise<CheckoutRecord> {
  const reply = await call(BillingService.method.createCheckout, {
    orgSlug,
    orderType: input.order_type,
    planName: input.plan_name,
    billingCycle: input.billing_cycle,
    seats: input.seats,
    provider: input.provider,
    successUrl: input.success_url,
    cancelUrl: input.cancel_url,
  });
  return fromProtoCheckout(reply);
}

/**
 * Asks once and does not wait for the payment; a caller that follows an order has to call it
 * again.
 */
export async function getCheckoutStatusConnect(
  orgSlug: string,
  orderNo: string,
): Promise<CheckoutStatusRecord> {
  const reply = await call(BillingService.method.getCheckoutStatus, { orgSlug, orderNo });
  return fromProtoCheckoutStatus(reply);
}
