// How high a card will be, near enough to draw a column without measuring first. What is off by a line is put right
// before it is painted.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';

const FRAME = 26;
const GAP = 8;
const LINE = 20;
const SLUG = 16;
const CHARACTERS_A_LINE = 38;

export function cardHeight({ title, labels }: CachedTicket): number {
  const titleLines = title.length > CHARACTERS_A_LINE ? 2 : 1;
  const labelsRow = labels?.length ? LINE + GAP : 0;
  return FRAME + SLUG + GAP + titleLines * LINE + GAP + labelsRow + LINE;
}
