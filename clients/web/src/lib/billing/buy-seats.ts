// Buys seats without the risk of paying twice. When the reply to an earlier attempt was lost, the seat count tells whether the
// seats were bought, also at a service that doesn't remember its replies.
import { getSeatUsageConnect, purchaseSeatsConnect, type SeatUsageRecord } from './billing-client.ts';

/**
 * `before` is the count that the user has seen. Gives undefined when the seats are bought, but the new count isn't known.
 */
export async function buySeats(
  orgSlug: string,
  before: SeatUsageRecord,
  count: number,
  draftId: string,
): Promise<SeatUsageRecord | undefined> {
  const now = await getSeatUsageConnect(orgSlug);
  if (now.total_seats >= before.total_seats + count) return now;
  return purchaseSeatsConnect(orgSlug, count, draftId);
}
