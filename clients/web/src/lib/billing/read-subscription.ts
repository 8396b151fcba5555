import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { type BillingOverviewRecord, getOverviewConnect } from './billing-client.ts';

/** Gives null for an organisation without a subscription. */
export async function readSubscription(orgSlug: string): Promise<BillingOverviewRecord | null> {
  try {
    return await getOverviewConnect(orgSlug);
  } catch (error) {
    if (hasNoSubscription(error)) return null;
    throw error;
  }
}

/** The service has no error code of its own for it, only a message. */
function hasNoSubscription(failure: unknown): boolean {
  return /^subscription not found\.?$/i.test(getErrorMessage(failure).trim());
}
