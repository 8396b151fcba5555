// Compares the time of a record, which the service sets, with a time of this machine.

/** How much the two clocks may differ. */
const CLOCK_DIFFERENCE_MS = 10 * 60_000;

/** Whether the record is certainly older than `time`. False for a time that can't be read. */
export const wasCreatedBefore = (createdAt: string, time: number): boolean =>
  Date.parse(createdAt) < time - CLOCK_DIFFERENCE_MS;
