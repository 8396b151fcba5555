// Buys seats, and nobody pays twice: when the service's answer is lost on its way, its own count tells whether they were
// bought.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { getSeatUsageConnect, purchaseSeatsConnect, type SeatUsageRecord } from './billing-client.ts';

/** `before` is the count that the person has seen. Without a result the seats are bought, but not told. */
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
