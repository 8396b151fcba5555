import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { type BillingOverviewRecord, getOverviewConnect } from './billing-client.ts';

/** Gives null for an organisation without a subscription; rejects when nothing is known of it. */
export async function readSubscription(orgSlug: string): Promise<BillingOverviewRecord | null> {
  try {
    return await getOverviewConnect(orgSlug);
  } catch (error) {
    if (hasNoSubscription(error)) return null;
    throw error;
  }
}

/** The service says so in words; any other failure tells nothing about the subscription. */
function hasNoSubscription(failure: unknown): boolean {
  return /^subscription not found\.?$/i.test(getErrorMessage(failure).trim());
}
