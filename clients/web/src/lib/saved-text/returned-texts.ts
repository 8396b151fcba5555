// Texts that were sent and came back, because nobody confirmed them. They stand before what has been written since, a line
// each, in the order in which they were sent, and go again once it shows that the service has them.
import { keepUnsent, readUnsent, useUnsent } from './unsent-texts.ts';

export interface SentText {
  text: string;
  /** The newest of its writer's that was known before it: only a later one can be it. Without it none is taken for it. */
  after?: number | undefined;
}

/** What the service has of the same writer. */
export interface ArrivedText {
  id: number;
  text: string;
}

export interface WrittenText {
  text: string;
  /** What `text` begins with, a line each, in the order in which it was sent. */
  returned?: readonly SentText[] | undefined;
}

/** How a draft is changed at its place: those that hold more than a text have a way of their own. */
type Change = (place: string, change: WrittenText) => void;

const NOTHING: WrittenText = { text: '' };

const linesOf = (texts: readonly SentText[]) => texts.map(({ text }) => `${text}\n`).join('');

/** Stored by an earlier version, it may be the text alone. */
const written = (draft: WrittenText | string | undefined): WrittenText =>
  typeof draft === 'string' ? { text: draft } : (draft ?? NOTHING);

const readWritten = (place: string) => written(readUnsent(place));

export function useWrittenText(place: string): string {
  return written(useUnsent(place)).text;
}

/** As its writer typed it: what came back untouched goes out again as it was. */
export function readTyped(place: string): string {
  const { text, returned } = readWritten(place);
  return returned && text === linesOf(returned) ? text.slice(0, -1) : text;
}

/** Its id; 0 for none. */
export function newestOf(arrived: readonly ArrivedText[]): number {
  return Math.max(0, ...arrived.map(({ id }) => id));
}

function findAmong(
  arrived: readonly ArrivedText[],
  { text, after = Number.POSITIVE_INFINITY }: SentText,
): ArrivedText | undefined {
  return arrived.find((each) => each.id > after && each.text === text);
}

export function isAmong(arrived: readonly ArrivedText[], sent: SentText): boolean {
  return findAmong(arrived, sent) !== undefined;
}

// People say the same twice, and what the service has is one of the two. -----------------------------------------

/** What is on its way. Texts from one place go one after the other. */
const sendings = new Set<{ place: string; text: string }>();
/** By place, the newest that is known to be a certain text from there. */
const newestKnown = new Map<string, number>();

/** The service has a text from there under this id: none that comes through later can be it. */
export function noteArrived(place: string, id: number): void {
  newestKnown.set(place, Math.max(id, newestKnown.get(place) ?? 0));
}

/** Whether the service has a text that is on its way. It counts for that one alone. */
export function noteIfArrived(place: string, arrived: readonly ArrivedText[], sent: SentText): boolean {
  const found = findAmong(arrived, laterThanKnown(place, sent));
  if (found) noteArrived(place, found.id);
  return found !== undefined;
}

export function laterThanKnown(place: string, { text, after }: SentText): SentText {
  return { text, after: after === undefined ? undefined : Math.max(after, newestKnown.get(place) ?? 0) };
}

function hasTwinOnItsWay(place: string, text: string): boolean {
  return [...sendings].some((other) => other.place === place && other.text === text);
}

/** Without any text there is no draft; a blank one is not stored. */
export function writeText(place: string, change: WrittenText): void {
  const draft = withChange(readWritten(place), change);
  keepUnsent(place, draft.text ? draft : undefined, draft.text.trim() ? draft : undefined);
}

/** Once its writer changes it, what came back is a text like any other. */
export function withChange<Draft extends WrittenText>(draft: Draft, change: Partial<Draft>): Draft {
  const next = { ...draft, ...change };
  if (next.returned && !next.text.startsWith(linesOf(next.returned))) next.returned = undefined;
  return next;
}

/** What is written after them begins on a line of its own, also by somebody who types on without looking. */
function changeReturned(place: string, returned: readonly SentText[], change: Change): void {
  const draft = readWritten(place);
  const typed = draft.text.slice(linesOf(draft.returned ?? []).length);
  change(place, { text: linesOf(returned) + typed, returned: returned.length > 0 ? returned : undefined });
}

/** Puts back what could not be sent: after what came back earlier, before whatever has been written since. */
export function bringTextBack(place: string, sent: SentText, change: Change = writeText): void {
  // What comes through from now on may be the other one.
  const back = hasTwinOnItsWay(place, sent.text) ? { text: sent.text } : laterThanKnown(place, sent);
  changeReturned(place, [...(readWritten(place).returned ?? []), back], change);
}

/** Takes out what came back although the service has it: only the answer was lost. Gives whether there was any. */
export function letGoOfArrived(
  place: string,
  hasArrived: (sent: SentText) => boolean,
  change: Change = writeText,
): boolean {
  const { returned = [] } = readWritten(place);
  const missing = returned.filter((sent) => !hasArrived(sent));
  if (missing.length === returned.length) return false;
  changeReturned(place, missing, change);
  return true;
}

/** Brings it back when sending fails, and when the window closes on it: that one hears no answer any more. */
export async function sendOrBringBack<Result>(
  place: string,
  text: string,
  send: () => Promise<Result>,
  bringBack: (failure?: unknown) => void,
): Promise<Result> {
  const sending = { place, text };
  sendings.add(sending);
  const bringBackOnce = (failure?: unknown) => {
    if (sendings.delete(sending)) bringBack(failure);
  };
  // The window may only seem to close.
  const leave = () => bringBackOnce();
  window.addEventListener('pagehide', leave);
  try {
    return await send();
  } catch (failure) {
    bringBackOnce(failure);
    throw failure;
  } finally {
    sendings.delete(sending);
    window.removeEventListener('pagehide', leave);
  }
}
