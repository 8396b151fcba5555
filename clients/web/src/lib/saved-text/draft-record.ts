// The one record of a draft, which all windows of its writer share: what stands in the box, and the messages that were sent
// from there and that the service has not confirmed. A change is made to the record as it is at that moment, one
// field at a time, so the later change of each field holds. The rules are plain functions; `drafts.ts` keeps the records.
import { mergeTexts } from '@corvantile/state/blocks/merge-texts.ts';
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { type KeptFile, readKeptFiles } from './kept-files.ts';

/** A file that is uploaded, and not yet part of a message. */
export interface DraftFile {
  name: string;
  address: string;
}

/** The comment that is being answered. */
export interface ReplyTarget {
  id: number;
  username: string;
}

export interface DraftContent {
  text: string;
  /** Whom the writer has picked, by the names after "@". Some may be gone from the text. */
  mentions?: Readonly<Record<string, MentionRef>> | undefined;
  file?: DraftFile | undefined;
  /** Files that are uploaded once the service has the message. */
  files?: readonly KeptFile[] | undefined;
  replyTo?: ReplyTarget | undefined;
}

export interface UnconfirmedMessage extends DraftContent {
  id: string;
  /** The newest message of its writer that was known before it: only a later one can be it. Without it none is. */
  after?: number | undefined;
  /** The window that waits for the answer. */
  window?: string | undefined;
}

export interface DraftRecord extends DraftContent {
  /** Another one after each change, whichever window makes it. */
  revision: number;
  /** On their way, the oldest first. */
  sending: readonly UnconfirmedMessage[];
  /** Those that came back: the text begins with theirs, a line each, until its writer changes it. */
  returned: readonly UnconfirmedMessage[];
}

/** What the service has of the same writer. */
export interface ArrivedMessage {
  id: number;
  text: string;
  /** The address of its file. */
  file?: string | undefined;
}

export const NO_DRAFT: DraftRecord = { revision: 0, text: '', sending: [], returned: [] };

const linesOf = (messages: readonly UnconfirmedMessage[]) =>
  messages.map(({ text }) => (text ? `${text}\n` : '')).join('');

// Reading what is stored -------------------------------------------------------------------------------------------

const asObject = <Value>(value: unknown) => (isJsonObject(value) ? (value as Value) : undefined);

function readContent(stored: Readonly<Record<string, unknown>>): DraftContent {
  const file = asObject<DraftFile>(stored.file);
  return {
    text: typeof stored.text === 'string' ? stored.text : '',
    mentions: asObject(stored.mentions),
    file: typeof file?.address === 'string' ? file : undefined,
    files: readKeptFiles(stored.files),
    replyTo: asObject(stored.replyTo),
  };
}

function readMessages(stored: unknown): UnconfirmedMessage[] {
  if (!Array.isArray(stored)) return [];
  return stored.filter(isJsonObject).map((message, index) => ({
    ...readContent(message),
    // Earlier versions gave them none.
    id: typeof message.id === 'string' ? message.id : `earlier ${index}`,
    after: typeof message.after === 'number' ? message.after : undefined,
    window: typeof message.window === 'string' ? message.window : undefined,
  }));
}

/** Earlier versions stored the text alone, or without a revision. */
export function readDraftRecord(stored: unknown): DraftRecord {
  if (typeof stored === 'string') return { ...NO_DRAFT, text: stored };
  if (!isJsonObject(stored)) return NO_DRAFT;
  return {
    ...readContent(stored),
    revision: typeof stored.revision === 'number' ? stored.revision : 0,
    sending: readMessages(stored.sending),
    returned: readMessages(stored.returned),
  };
}

/** Whether there is anything that another window or the next start should find. */
export function isWorthStoring({ text, file, files, replyTo, sending }: DraftRecord): boolean {
  return (
    text.trim() !== '' ||
    file !== undefined ||
    Boolean(files?.length) ||
    replyTo !== undefined ||
    sending.length > 0
  );
}

// Writing ----------------------------------------------------------------------------------------------------------

/** What was typed over the draft as it was `seen`: another window may have changed it since. */
function typedSince(seen: DraftRecord, typed: string, draft: DraftRecord): string {
  return seen.revision === draft.revision ? typed : mergeTexts(seen.text, typed, draft.text);
}

/** Once its writer changes the text, what came back is a text like any other; the file is still that message's. */
export function changeDraft(
  draft: DraftRecord,
  change: Partial<DraftContent>,
  seen: DraftRecord = draft,
): DraftRecord {
  const next = { ...draft, ...change };
  if (change.text !== undefined) next.text = typedSince(seen, change.text, draft);
  const isTextAsReturned = next.text.startsWith(linesOf(next.returned));
  const returned = next.returned
    .map((message) => ({
      ...message,
      text: isTextAsReturned ? message.text : '',
      file: message.file?.address === next.file?.address ? message.file : undefined,
      files: message.files?.filter((file) => next.files?.some(({ id }) => id === file.id)),
    }))
    .filter(({ text, file }) => text || file);
  return { ...next, returned };
}

/** As its writer typed it: what came back untouched goes out again as it was. */
export function typedText({ text, returned }: DraftRecord): string {
  return returned.length > 0 && text === linesOf(returned) ? text.slice(0, -1) : text;
}

// Sending ----------------------------------------------------------------------------------------------------------

/** What stood in the box is on its way; what is typed from now on is the next message. */
export function beginSending(draft: DraftRecord, message: UnconfirmedMessage): DraftRecord {
  return {
    revision: draft.revision,
    text: '',
    sending: [...draft.sending, message],
    returned: [],
  };
}

const laterThan = (arrivedId: number) => (message: UnconfirmedMessage) =>
  message.after === undefined ? message : { ...message, after: Math.max(message.after, arrivedId) };

/** The service has taken a message, as `arrivedId` if it is known: none of the others can be that one. */
export function confirmSent(draft: DraftRecord, id: string, arrivedId = 0): DraftRecord {
  const rest = withoutReturned(draft, (message) => message.id === id);
  return {
    ...rest,
    sending: rest.sending.filter((message) => message.id !== id).map(laterThan(arrivedId)),
    returned: rest.returned.map(laterThan(arrivedId)),
  };
}

/**
 * Puts unconfirmed messages back into the box: after what came back earlier, before whatever has been written
 * since, which keeps its own file and reply target.
 */
export function takeBack(
  draft: DraftRecord,
  isWanted: (message: UnconfirmedMessage) => boolean,
): DraftRecord {
  const back = draft.sending.filter(isWanted);
  if (back.length === 0) return draft;
  let { file, replyTo, mentions } = draft;
  const files = [...back, draft].flatMap((message) => message.files ?? []);
  const returned = back.map((message): UnconfirmedMessage => {
    mentions = { ...message.mentions, ...mentions };
    replyTo ??= message.replyTo;
    file ??= message.file;
    if (!message.file || message.file === file) return message;
    // A message has one file: of this one the address stays, in the text.
    const text = [message.text, message.file.address].filter(Boolean).join('\n');
    return { ...message, text, file: undefined, after: undefined };
  });
  const sending = draft.sending.filter((message) => !isWanted(message));
  return withReturned({ ...draft, sending, file, files, replyTo, mentions }, [
    ...draft.returned,
    ...returned,
  ]);
}

/** What the user types after them begins on a line of its own. */
function withReturned(draft: DraftRecord, returned: readonly UnconfirmedMessage[]): DraftRecord {
  const typed = draft.text.slice(linesOf(draft.returned).length);
  return { ...draft, text: linesOf(returned) + typed, returned };
}

/** Takes messages that the service has out of the box again, with their file and reply target. */
function withoutReturned(draft: DraftRecord, isThere: (message: UnconfirmedMessage) => boolean): DraftRecord {
  const there = draft.returned.filter(isThere);
  const missing = draft.returned.filter((message) => !there.includes(message));
  const rest = withReturned(draft, missing);
  if (there.length === 0) return rest;
  const isFileSent = there.some(({ file }) => file && file.address === draft.file?.address);
  const sentFiles = new Set(there.flatMap(({ files = [] }) => files.map(({ id }) => id)));
  return {
    ...rest,
    file: isFileSent ? undefined : draft.file,
    files: draft.files?.filter(({ id }) => !sentFiles.has(id)),
    replyTo: rest.text.trim() ? draft.replyTo : undefined,
  };
}

// Only the answer was lost -----------------------------------------------------------------------------------------

/** Says of each message whether it is among those that arrived. People say the same twice: each arrival is one message. */
function arrivalsOf(arrived: readonly ArrivedMessage[]) {
  const taken = new Set<number>();
  return ({ after, text, file }: UnconfirmedMessage): number | undefined => {
    if (after === undefined) return undefined;
    const found = arrived.find(
      (each) =>
        each.id > after &&
        !taken.has(each.id) &&
        (file ? each.file === file.address : each.text.trim() === text.trim()),
    );
    if (found) taken.add(found.id);
    return found?.id;
  };
}

/** The messages on their way that are not among those that arrived. */
export function stillOnTheirWay(
  { sending }: Pick<DraftRecord, 'sending'>,
  arrived: readonly ArrivedMessage[],
): UnconfirmedMessage[] {
  const arrivalOf = arrivalsOf(arrived);
  return sending.filter((message) => arrivalOf({ ...message, after: message.after ?? 0 }) === undefined);
}

/** Those that came back although the service has them, each with the id that it has there: only the answer was lost. */
export function findArrived(
  { sending, returned }: DraftRecord,
  arrived: readonly ArrivedMessage[],
): ReadonlyMap<UnconfirmedMessage, number> {
  const arrivalOf = arrivalsOf(arrived);
  // Of two that say the same it is the one whose answer is still to come.
  for (const message of sending) arrivalOf(message);
  const found = new Map<UnconfirmedMessage, number>();
  for (const message of returned) {
    const id = arrivalOf(message);
    if (id !== undefined) found.set(message, id);
  }
  return found;
}

export function dropArrived(draft: DraftRecord, found: ReadonlyMap<UnconfirmedMessage, number>): DraftRecord {
  if (found.size === 0) return draft;
  const rest = withoutReturned(draft, (message) => found.has(message));
  // None of them is another message with the same text as well.
  const returned = rest.returned.map((message) => {
    const twins = [...found].filter(([{ text }]) => text === message.text);
    return laterThan(Math.max(0, ...twins.map(([, id]) => id)))(message);
  });
  return { ...rest, returned };
}
