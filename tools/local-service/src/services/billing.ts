// Plans, seats and payment. No money is charged: a page of this service plays the payment provider.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  BillingPublicService,
  BillingService,
  type SeatUsageSchema,
  type SubscriptionSchema,
} from '@corvantile/schema/billing';
import type { Backend, Service } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { controlJson, escapeHtml, htmlPage, type WebRoute } from '../frame/web-route.ts';
import { type OrganizationRecord, organizations } from '../records/accounts.ts';
import { isFull, PLANS, planOf } from '../records/plans.ts';
import { pods } from '../records/pods.ts';
import { repositories } from '../records/repositories.ts';
import { runners } from '../records/runners.ts';
import {
  afterMonths,
  type BillingCycle,
  changePlan,
  checkedCycle,
  membersOf,
  seatsOf,
  subscriptionOf,
  subscriptions,
} from '../records/subscriptions.ts';

/**
 * An order starts as pending and is settled by the POST route of the payment page. The amount
 * covers all seats for one billing cycle and is fixed at checkout, so a later change of plan
 * prices doesn't alter it. Addresses that weren't given and the payment time of an unpaid order
 * are empty strings, not undefined.
 */
interface OrderRecord extends StoredRecord {
  orgId: bigint;
  orderNo: string;
  orderType: string;
  planName: string;
  billingCycle: BillingCycle;
  seats: number;
  amount: number;
  status: 'pending' | 'succeeded' | 'failed';
  successUrl: string;
  cancelUrl: string;
  createdAt: string;
  paidAt: string;
}
const orders = (store: Store) => store.collection<OrderRecord>('orders');

/** The kind of deployment decides how users pay: by card on a page, or by scanning a code. */
interface DeploymentRecord extends StoredRecord {
  deploymentType: 'global' | 'cn';
}
const deployments = (store: Store) => store.collection<DeploymentRecord>('deployments');

/**
 * The collection holds at most one record, because the control route clears it before adding.
 * Without a record the deployment is global. The order of the providers matters: createCheckout
 * takes the first, so "cn" leads to alipay.
 */
function deploymentOf(store: Store) {
  const deploymentType = deployments(store).find(() => true)?.deploymentType ?? 'global';
  return { deploymentType, availableProviders: deploymentType === 'cn' ? ['alipay', 'wechat'] : ['card'] };
}

export const billingService: Service = {
  routes(router, backend) {
    const { store, access } = backend;

    router.service(BillingPublicService, {
      // These two handlers make no access check, so they answer callers without a session. PLANS
      // is copied in full here, whereas listPlans leaves out inactive plans.
      getPublicPricing: () => ({
        deploymentType: deploymentOf(store).deploymentType,
        currency: 'USD',
        plans: [...PLANS],
      }),
      getPublicDeploymentInfo: () => deploymentOf(store),
    });

    router.service(BillingService, {
      getOverview({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug);
        const { billingCycle, currentPeriodStart, currentPeriodEnd, cancelAtPeriodEnd } = subscriptionOf(
          store,
          org,
        );
        const plan = planOf(org);
        // The status is read from the store again after subscriptionOf has run, not from the org
        // that was fetched before it. Pod minutes count from the start of the current period and
        // so begin at zero with each new one.
        return {
          plan,
          status: organizations(store).get(org.id)?.subscriptionStatus,
          billingCycle,
          currentPeriodStart,
          currentPeriodEnd,
          cancelAtPeriodEnd,
          usage: {
            podMinutes: podMinutes(store, org.id, currentPeriodStart),
            includedPodMinutes: plan.includedPodMinutes,
            users: membersOf(store, org.id),
            maxUsers: plan.maxUsers,
            runners: runners(store).filter(({ organizationId }) => organizationId === org.id).length,
            maxRunners: plan.maxRunners,
            repositories: repositories(store).filter(({ organizationId }) => organizationId === org.id)
              .length,
            maxRepositories: plan.maxRepositories,
          },
        };
      },

      listPlans({ orgSlug }, context) {
        // Called for its check alone: it refuses users who aren't members, and its result isn't
        // needed.
        access.member(context, orgSlug);
        return { items: PLANS.filter(({ isActive }) => isActive) };
      },

      getDeploymentInfo({ orgSlug }, context) {
        access.member(context, orgSlug);
        return deploymentOf(store);
      },

      createSubscription({ orgSlug, planName, billingCycle }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        // Only an active plan stands in the way. After a cancellation the organisation still has a
        // plan name but another status, and may start again here with a free plan.
        if (org.subscriptionPlan && org.subscriptionStatus === 'active') {
          throw problem('ALREADY_EXISTS', `${org.name} has a subscription already`);
        }
        requireFree(planName);
        // checkedCycle runs before changePlan, so a bad cycle leaves the plan untouched. The
        // message is built from the organisation that changePlan returns, which has the new plan.
        return subscriptionMessage(
          store,
          changePlan(store, org, planName, { billingCycle: checkedCycle(billingCycle) }),
        );
      },

      updateSubscription({ orgSlug, planName }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        requireFree(planName);
        const maximum = PLANS.find(({ name }) => name === planName)?.maxUsers ?? -1;
        // A negative maximum means no limit. With a maximum of 5, an organisation of 5 members may
        // switch and one of 6 may not. The fallback of -1 isn't reached for unknown names, because
        // requireFree has refused them already.
        if (maximum >= 0 && membersOf(store, org.id) > maximum) {
          throw problem(
            'SEAT_LIMIT_EXCEEDED',
            `This plan has room for ${maximum} members: remove some first`,
          );
        }
        return subscriptionMessage(store, changePlan(store, org, planName));
      },

      upgradeSubscription({ orgSlug, planName }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        requireActive(org);
        const plan = PLANS.find(({ name }) => name === planName);
        // Compares monthly seat prices even for yearly subscribers. The price must be strictly
        // higher, so choosing the current plan again or another at the same price is refused.
        if (!plan || plan.pricePerSeatMonthly <= planOf(org).pricePerSeatMonthly) {
          throw invalid('An upgrade leads to a plan that costs more');
        }
        return subscriptionMessage(store, changePlan(store, org, planName));
      },

      requestCancelSubscription({ orgSlug, immediate }, context) {
        const { org } = access.member(context, orgSlug, 'owner');
        const { id, currentPeriodEnd } = subscriptionOf(store, org);
        const end = immediate ? new Date().toISOString() : currentPeriodEnd;
        // There are two ways to end. An immediate one moves the period end to now and cancels the
        // organisation's status, with no flag left to act on later. Otherwise the status stays as
        // it is and only the flag is set, which is the state that reactivateSubscription looks
        // for.
        subscriptions(store).change(id, { cancelAtPeriodEnd: !immediate, currentPeriodEnd: end });
        if (immediate) organizations(store).change(org.id, { subscriptionStatus: 'canceled' });
        return { immediate, currentPeriodEnd: end };
      },

      reactivateSubscription({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug, 'owner');
        const { id, cancelAtPeriodEnd } = subscriptionOf(store, org);
        // Both conditions are needed: the flag shows that an end is planned, the active status
        // that it hasn't come yet. After an immediate cancellation the flag is false, so there is
        // nothing to take back.
        if (!cancelAtPeriodEnd || org.subscriptionStatus !== 'active') {
          throw problem('FAILED_PRECONDITION', 'This subscription is not about to end');
        }
        subscriptions(store).change(id, { cancelAtPeriodEnd: false });
        return subscriptionMessage(store, org);
      },

      changeBillingCycle({ orgSlug, billingCycle }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const subscription = subscriptionOf(store, org);
        const nextCycle = checkedCycle(billingCycle);
        // The running period keeps its cycle; the new one is only noted for the next. Choosing the
        // current cycle clears an earlier note: with monthly running and yearly noted, a request
        // for monthly stores undefined.
        subscriptions(store).change(subscription.id, {
          nextBillingCycle: nextCycle === subscription.billingCycle ? undefined : nextCycle,
        });
        return {
          currentCycle: subscription.billingCycle,
          nextCycle,
          effectiveDate: subscription.currentPeriodEnd,
        };
      },

      getSeatUsage({ orgSlug }, context) {
        return seatUsage(store, access.member(context, orgSlug).org);
      },

      purchaseSeats({ orgSlug, seats }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        requireActive(org);
        // The usage is computed from the organisation that addSeats returns, so the reply includes
        // the seats just bought.
        return { seats: seatUsage(store, addSeats(store, org, seats)) };
      },

      createCheckout(request, context) {
        const { org } = access.member(context, request.orgSlug, 'admin');
        // Without a plan name the order is for the current plan, which suits the purchase of more
        // seats.
        const plan = request.planName ? PLANS.find(({ name }) => name === request.planName) : planOf(org);
        if (!plan) throw invalid(`There is no plan "${request.planName}"`);
        if (!['subscription', 'plan_upgrade', 'seat_purchase'].includes(request.orderType)) {
          throw invalid(`"${request.orderType}" is no kind of order`);
        }
        const billingCycle = checkedCycle(request.billingCycle || 'monthly');
        const price = billingCycle === 'yearly' ? plan.pricePerSeatYearly : plan.pricePerSeatMonthly;
        // A requested number wins, but 0 or less becomes 1. Without one, an upgrade takes the
        // larger of seats and members: 3 seats and 5 members make 5. Other orders default to a
        // single seat.
        const seats = Math.max(
          1,
          request.seats ??
            // Every member keeps a seat.
            (request.orderType === 'plan_upgrade' ? Math.max(org.seatCount, membersOf(store, org.id)) : 1),
        );
        // The payment pages find an order by this number alone, without a session, so it has to be
        // hard to guess and is cut from a secret instead of counted up.
        const orderNo = `CV-${newSecret().slice(0, 16)}`;
        orders(store).add({
          orgId: org.id,
          orderNo,
          orderType: request.orderType,
          planName: plan.name,
          billingCycle,
          seats,
          amount: price * seats,
          status: 'pending',
          successUrl: request.successUrl ?? '',
          cancelUrl: request.cancelUrl ?? '',
          createdAt: new Date().toISOString(),
          paidAt: '',
        });
        const page = `${backend.address}/pay/${orderNo}`;
        const [provider] = deploymentOf(store).availableProviders;
        // A card payment gets a page to open, the other providers get a picture to scan. Only one
        // of the two fields is set, so clients can tell from it what to show.
        return {
          orderNo,
          sessionId: orderNo,
          ...(provider === 'card' ? { sessionUrl: page } : { qrCodeUrl: `${page}/picture.svg` }),
          expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
          provider,
        };
      },

      getCheckoutStatus({ orgSlug, orderNo }, context) {
        const { org } = access.member(context, orgSlug);
        // The organisation is part of the search, so members can't follow an order of another
        // organisation even if they know its number.
        const order = orders(store).find(
          (candidate) => candidate.orgId === org.id && candidate.orderNo === orderNo,
        );
        if (!order) throw notFound('Order');
        return { ...order, currency: 'USD' };
      },
    });
  },

  web: paymentPages,

  seed({ store }, { org, minutesAgo }) {
    // 11 * 1440 minutes are 11 days, so the seeded period has started but, at one month long, is
    // not over. Pod minutes are counted from this date.
    const currentPeriodStart = minutesAgo(11 * 1440);
    subscriptions(store).add({
      orgId: org.id,
      billingCycle: 'monthly',
      currentPeriodStart,
      currentPeriodEnd: afterMonths(currentPeriodStart, 1),
      cancelAtPeriodEnd: false,
    });
  },
};

/** A subscription that is over comes back by paying, never by a change. */
function requireActive(org: OrganizationRecord): void {
  // Only these two states are refused, each with its own error code, so that clients can tell a
  // frozen subscription from an ended one. An organisation that is past_due gets through.
  if (org.subscriptionStatus === 'frozen') {
    throw problem('SUBSCRIPTION_FROZEN', `The subscription of ${org.name} is frozen`);
  }
  if (org.subscriptionStatus === 'canceled') {
    throw problem('FAILED_PRECONDITION', `The subscription of ${org.name} has ended: choose a plan anew`);
  }
}

/**
 * Joins two records: dates and cycle come from the subscription, while plan, status and seats come
 * from the organisation. Callers that have just changed the plan must pass the changed
 * organisation, or the message may describe the old plan. The fields after the spread win over
 * fields of the same name in the subscription.
 */
function subscriptionMessage(
  store: Store,
  org: OrganizationRecord,
): MessageInitShape<typeof SubscriptionSchema> {
  const plan = planOf(org);
  const subscription = subscriptionOf(store, org);
  return {
    ...subscription,
    organizationId: org.id,
    planId: plan.id,
    plan,
    status: org.subscriptionStatus,
    paymentProvider: plan.pricePerSeatMonthly > 0 ? 'card' : '',
    autoRenew: !subscription.cancelAtPeriodEnd,
    seatCount: org.seatCount,
  };
}

/**
 * Members can outnumber seats, so the difference is cut off at zero: 3 seats and 5 members give 0
 * available, not -2. On a free plan canAddSeats is false whatever the limit, in line with the
 * refusal in addSeats.
 */
function seatUsage(store: Store, org: OrganizationRecord): MessageInitShape<typeof SeatUsageSchema> {
  const plan = planOf(org);
  const totalSeats = seatsOf(org);
  const usedSeats = membersOf(store, org.id);
  return {
    totalSeats,
    usedSeats,
    availableSeats: Math.max(0, totalSeats - usedSeats),
    maxSeats: plan.maxUsers,
    canAddSeats: plan.pricePerSeatMonthly > 0 && !isFull(plan.maxUsers, totalSeats),
  };
}

/**
 * Shared by purchaseSeats and the payment page. Every check comes before the change, so a refusal
 * leaves the seat count alone.
 */
function addSeats(store: Store, org: OrganizationRecord, seats: number): OrganizationRecord {
  const plan = planOf(org);
  if (seats < 1) throw invalid('Buy at least one seat');
  if (plan.pricePerSeatMonthly === 0) {
    throw problem('FAILED_PRECONDITION', 'Seats can be added to a paid plan only');
  }
  // The limit applies to the new total and may be reached exactly: with 8 of 10 seats, 2 more are
  // accepted and 3 are refused. A negative maxUsers means no limit.
  if (plan.maxUsers >= 0 && org.seatCount + seats > plan.maxUsers) {
    throw problem('SEAT_LIMIT_EXCEEDED', `This plan has at most ${plan.maxUsers} seats`);
  }
  return organizations(store).change(org.id, { seatCount: org.seatCount + seats });
}

/**
 * Guards the two methods that set a plan directly. An unknown name is refused first, since the
 * price can't be read without a plan; a plan at price 0 passes silently.
 */
function requireFree(planName: string): void {
  const plan = PLANS.find(({ name }) => name === planName);
  if (!plan) throw invalid(`There is no plan "${planName}"`);
  if (plan.pricePerSeatMonthly > 0) {
    throw problem('FAILED_PRECONDITION', 'This plan has to be paid for: go through the checkout');
  }
}

/** Minutes that the organisation's pods have run since then. */
function podMinutes(store: Store, orgId: bigint, since: string): number {
  // Read once, so that pods still running are measured up to the same instant.
  const now = Date.now();
  let sum = 0;
  for (const pod of pods(store).filter((candidate) => candidate.orgId === orgId)) {
    // Each pod counts only with the part that lies after since: from 9:30 to 10:45 with since at
    // 10:00 makes 45 minutes. A pod without a start time counts from its creation. One that
    // finished at 9:50 would give -10, which the Math.max below turns into 0.
    const start = Math.max(Date.parse(since), Date.parse(pod.startedAt || pod.createdAt));
    const end = pod.finishedAt ? Date.parse(pod.finishedAt) : now;
    sum += Math.max(0, end - start) / 60_000;
  }
  return sum;
}

/**
 * What the control route accepts as a status; its error message lists these in this order.
 */
const STATUSES = ['active', 'past_due', 'frozen', 'canceled'];

function paymentPages({ store, address }: Backend): WebRoute[] {
  // Searches by number alone, unlike getCheckoutStatus: a browser that opens the payment page
  // brings no organisation with it.
  const orderOf = (orderNo = '') => orders(store).find((order) => order.orderNo === orderNo);
  const missing = () =>
    htmlPage('No such order', '<p>The address is incomplete or the data was reset.</p>', 404);
  return [
    {
      method: 'GET',
      path: '/pay/:orderNo',
      answer({ params }) {
        const order = orderOf(params.orderNo);
        if (!order) return missing();
        // An order that is settled already doesn't show the form again but leads back to the
        // application.
        if (order.status !== 'pending') return result(order);
        // The form has no action, so it posts to the address of this page, where the route below
        // answers. The value of the pressed button arrives as the field "pay".
        return htmlPage(
          'Pay (nothing is charged)',
          `<p>${escapeHtml(order.planName)}, ${order.seats} seats, ${escapeHtml(order.billingCycle)}: $${order.amount.toFixed(2)}</p>
<form method="post"><button class="button" name="pay" value="yes">Pay</button> <button name="pay" value="no">Cancel</button></form>`,
        );
      },
    },
    {
      method: 'POST',
      path: '/pay/:orderNo',
      async answer({ params, body }) {
        const order = orderOf(params.orderNo);
        // The organisation is looked up as well, because the purchase changes it; an order whose
        // organisation is gone is answered like a missing one.
        const org = order && organizations(store).get(order.orgId);
        if (!order || !org) return missing();
        // Sending the form again after the order is settled ends here, so the seats or the plan
        // aren't applied a second time.
        if (order.status !== 'pending') return result(order);
        // Only the exact value "yes" pays. Any other value, or a body without the field, counts as
        // a cancellation and marks the order as failed.
        const isPaid = new URLSearchParams((await body()).toString()).get('pay') === 'yes';
        // The purchase comes before the order is marked. If addSeats throws, say because the plan
        // has filled up since the checkout, the order remains pending and isn't shown as paid.
        if (isPaid && order.orderType === 'seat_purchase') addSeats(store, org, order.seats);
        else if (isPaid) changePlan(store, org, order.planName, order);
        return result(
          orders(store).change(order.id, {
            status: isPaid ? 'succeeded' : 'failed',
            paidAt: isPaid ? new Date().toISOString() : '',
          }),
        );
      },
    },
    {
      method: 'GET',
      path: '/pay/:orderNo/picture.svg',
      answer({ params }) {
        const order = orderOf(params.orderNo);
        return order ? scanPicture(`${address}/pay/${order.orderNo}`) : missing();
      },
    },
    {
      method: 'GET',
      path: '/billing/return',
      // Only shows a text chosen by the query parameter. It reads and changes no order, so opening
      // this address doesn't pay for anything.
      answer: ({ url }) =>
        url.searchParams.get('payment') === 'success'
          ? htmlPage('Paid', '<p>Thank you. Go back to the application: it shows your new plan.</p>')
          : htmlPage(
              'Payment cancelled',
              '<p>Nothing was paid. Go back to the application to try again.</p>',
            ),
    },
    {
      method: 'POST',
      path: '/_control/subscriptions/:org',
      async answer(request) {
        const { status } = await controlJson(request);
        const org = organizations(store).find(({ slug }) => slug === request.params.org);
        if (!org?.subscriptionPlan) throw notFound(`Subscription of "${request.params.org}"`);
        // String turns a missing status into "undefined", which isn't in the list and is refused
        // like any other unknown value.
        if (!STATUSES.includes(String(status))) throw invalid(`Choose a status: ${STATUSES.join(', ')}`);
        // These two states mean that the subscription is over, so its period ends now. For active
        // and past_due the dates stay as they are; setting active again doesn't restore a period
        // end that was overwritten earlier.
        if (status === 'frozen' || status === 'canceled') {
          subscriptions(store).change(subscriptionOf(store, org).id, {
            currentPeriodEnd: new Date().toISOString(),
          });
        }
        organizations(store).change(org.id, { subscriptionStatus: String(status) });
        return Response.json({});
      },
    },
    {
      method: 'POST',
      path: '/_control/deployment',
      async answer(request) {
        // Anything other than "cn", a missing type included, selects the global deployment.
        const deploymentType = (await controlJson(request)).type === 'cn' ? 'cn' : 'global';
        // Clearing first keeps a single record, on which deploymentOf relies when it takes the
        // first one it finds.
        deployments(store).removeWhere(() => true);
        deployments(store).add({ deploymentType });
        return Response.json({});
      },
    },
  ];
}

/** Takes the place of a code to scan: no telephone reaches this machine, so it shows the address to open. */
function scanPicture(page: string): Response {
  // SVG text doesn't wrap by itself, so the address is cut into pieces of up to 26 characters, 18
  // units apart: 60 characters make lines of 26, 26 and 8 at heights 140, 158 and 176. Escaping
  // follows the cut, because the other way round an entity such as &amp; could be split between
  // two lines.
  const lines = page.match(/.{1,26}/g) ?? [];
  const text = lines
    .map((line, index) => `<text x="128" y="${140 + index * 18}">${escapeHtml(line)}</text>`)
    .join('');
  return new Response(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256"><rect width="256" height="256" fill="#fff"/>
<g font-family="monospace" font-size="13" text-anchor="middle"><text x="128" y="100">Open to pay:</text>${text}</g></svg>`,
    { headers: { 'content-type': 'image/svg+xml' } },
  );
}

/** Redirects to the address that the application has given, as payment providers do. */
function result({ status, successUrl, cancelUrl }: OrderRecord): Response {
  const isPaid = status === 'succeeded';
  const back = isPaid ? successUrl : cancelUrl;
  // Only absolute http and https addresses are followed; an empty or other value falls through to
  // the plain page. Status 303 makes the browser fetch the target with GET, even though it has
  // just posted the form.
  if (/^https?:\/\//.test(back)) return new Response(null, { status: 303, headers: { location: back } });
  return htmlPage(isPaid ? 'Paid' : 'Cancelled', '<p>You can close this page.</p>');
}
