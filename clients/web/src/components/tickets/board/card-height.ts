// Estimates the height of a card, so that a column can be rendered before its cards are measured. An estimate that is off by
// a line is corrected before the first paint.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';

const FRAME = 26;
const GAP = 8;
const LINE = 20;
const SLUG = 16;
const CHARACTERS_PER_LINE = 38;

export function cardHeight({ title, labels }: CachedTicket): number {
  const titleLines = title.length > CHARACTERS_PER_LINE ? 2 : 1;
  const labelsRow = labels?.length ? LINE + GAP : 0;
  return FRAME + SLUG + GAP + titleLines * LINE + GAP + labelsRow + LINE;
}
