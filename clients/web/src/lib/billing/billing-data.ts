// What the billing page shows, read in one go. Each part may fail by itself and leaves the others as they are.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import {
  type BillingOverviewRecord,
  type DeploymentInfoRecord,
  getDeploymentInfoConnect,
  getOverviewConnect,
  listPlansConnect,
  type PlanRecord,
} from './billing-client.ts';

export interface BillingData {
  /** Absent for an organisation without a subscription. */
  overview?: BillingOverviewRecord;
  /** Absent while they could not be loaded. */
  plans?: PlanRecord[];
  deploymentInfo?: DeploymentInfoRecord;
}

export interface BillingReply extends BillingData {
  /** Why nothing is known of the subscription. */
  failure?: unknown;
}

export async function readBilling(orgSlug: string): Promise<BillingReply> {
  const [overview, plans, deploymentInfo] = await Promise.allSettled([
    getOverviewConnect(orgSlug),
    listPlansConnect(orgSlug),
    getDeploymentInfoConnect(orgSlug),
  ]);
  const reply: BillingReply = {};
  if (overview.status === 'fulfilled') reply.overview = overview.value;
  else if (!hasNoSubscription(overview.reason)) reply.failure = overview.reason;
  if (plans.status === 'fulfilled') reply.plans = plans.value;
  if (deploymentInfo.status === 'fulfilled') reply.deploymentInfo = deploymentInfo.value;
  return reply;
}

/** What could not be loaded stays as it was. */
export function renewed(before: BillingData, reply: BillingReply): BillingData {
  return {
    overview: reply.failure ? before.overview : reply.overview,
    plans: reply.plans ?? before.plans,
    deploymentInfo: reply.deploymentInfo ?? before.deploymentInfo,
  };
}

/** The service says so; whatever else went wrong tells nothing about the subscription. */
function hasNoSubscription(failure: unknown): boolean {
  return /^subscription not found\.?$/i.test(getErrorMessage(failure).trim());
}
