// Buys seats without the risk of paying twice: when the service's answer is lost, its seat count tells whether the purchase
// was made.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { getSeatUsageConnect, purchaseSeatsConnect, type SeatUsageRecord } from './billing-client.ts';

/**
 * `before` is the count that the user has seen. Gives undefined when the seats are bought, but the new count isn't known.
 */
export async function buySeats(
  orgSlug: string,
  before: SeatUsageRecord,
  count: number,
): Promise<SeatUsageRecord | undefined> {
  try {
    return await purchaseSeatsConnect(orgSlug, count);
  } catch (failure) {
    const now = isServiceAway(failure)
      ? await getSeatUsageConnect(orgSlug).catch(() => undefined)
      : undefined;
    if (now && now.total_seats >= before.total_seats + count) return now;
    throw failure;
  }
}
