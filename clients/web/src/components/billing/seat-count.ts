// Numbers of seats: as typed by the user, and as the fill of a bar.
import type { SeatUsageRecord } from '@/lib/billing/billing-client.ts';

/** The largest number that fits into the request. */
export const MOST_SEATS = 2 ** 31 - 1;
const STEPS_WITHOUT_CEILING = 100;

/** The whole number at the start of the text, and one seat at least. */
export function seatCountOf(typed: string): number {
  return Math.max(1, Number.parseInt(typed, 10) || 1);
}

export function seatsLeftToBuy({ max_seats, total_seats }: SeatUsageRecord): number {
  return max_seats === -1 ? STEPS_WITHOUT_CEILING : max_seats - total_seats;
}

export function seatBarPercent({ max_seats, used_seats, total_seats }: SeatUsageRecord): number {
  if (max_seats === -1 || used_seats === 0) return 0;
  return total_seats === 0 ? 100 : Math.min(100, (used_seats / total_seats) * 100);
}
