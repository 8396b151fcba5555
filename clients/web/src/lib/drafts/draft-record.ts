// The draft of a message as all windows of its user share it: what is in the input field, and the messages that were sent
// from there and are unconfirmed. A change is applied to the current record, field by field, so that the latest change of
// each field wins. This file has the rules as pure functions; `message-drafts.ts` stores the records.
import { mergeTexts } from '@corvantile/state/blocks/merge-texts.ts';
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { type PendingFile, parsePendingFiles } from './pending-files.ts';

/** A file that is uploaded, but not yet part of a message. */
export interface UploadedFile {
  name: string;
  address: string;
}

/** The comment that the user is replying to. */
export interface ReplyTarget {
  id: number;
  username: string;
}

export interface DraftContent {
  text: string;
  /** The users and pods that were picked, by the name after "@". Some may have been deleted from the text since. */
  mentions?: Readonly<Record<string, MentionRef>> | undefined;
  file?: UploadedFile | undefined;
  /** Files to upload once the service has the message. */
  files?: readonly PendingFile[] | undefined;
  replyTo?: ReplyTarget | undefined;
}

/** A message that was sent and that the service has not confirmed. */
export interface UnconfirmedMessage extends DraftContent {
  id: string;
  /**
   * The id of the user's newest message that was known when this one was sent. Only a later message can be this one. If it is
   * undefined, the message is never taken for one that has arrived.
   */
  after?: number | undefined;
  /** The window that waits for the reply. */
  window?: string | undefined;
}

export interface DraftRecord extends DraftContent {
  /** Greater after each change, whichever window makes it. */
  revision: number;
  /** Messages whose request is running, the oldest first. */
  sending: readonly UnconfirmedMessage[];
  /**
   * Messages that were returned to the draft because sending failed. The draft's text begins with their texts, each on lines
   * of its own, until the user changes it.
   */
  returned: readonly UnconfirmedMessage[];
}

/** A message of the same user that the service has. */
export interface ArrivedMessage {
  id: number;
  text: string;
  /** The address of its file. */
  file?: string | undefined;
}

const NO_DRAFT: DraftRecord = { revision: 0, text: '', sending: [], returned: [] };

const linesOf = (messages: readonly UnconfirmedMessage[]) =>
  messages.map(({ text }) => (text ? `${text}\n` : '')).join('');

// Parsing ----------------------------------------------------------------------------------------------------------

const asObject = <Value>(value: unknown) => (isJsonObject(value) ? (value as Value) : undefined);

function readContent(stored: Readonly<Record<string, unknown>>): DraftContent {
  const file = asObject<UploadedFile>(stored.file);
  return {
    text: typeof stored.text === 'string' ? stored.text : '',
    mentions: asObject(stored.mentions),
    file: typeof file?.address === 'string' ? file : undefined,
    files: parsePendingFiles(stored.files),
    replyTo: asObject(stored.replyTo),
  };
}

function readMessages(stored: unknown): UnconfirmedMessage[] {
  if (!Array.isArray(stored)) return [];
  return stored.filter(isJsonObject).map((message, index) => ({
    ...readContent(message),
    // Earlier versions stored no ids.
    id: typeof message.id === 'string' ? message.id : `earlier ${index}`,
    after: typeof message.after === 'number' ? message.after : undefined,
    window: typeof message.window === 'string' ? message.window : undefined,
  }));
}

/** Earlier versions stored only the text, or no revision. */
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

/** Whether the draft has anything that another window or the next start should find. */
export function isWorthStoring({ text, file, files, replyTo, sending }: DraftRecord): boolean {
  return (
    text.trim() !== '' ||
    file !== undefined ||
    Boolean(files?.length) ||
    replyTo !== undefined ||
    sending.length > 0
  );
}

// Editing ----------------------------------------------------------------------------------------------------------

/** Merges the typed text with what another window has changed since the draft was `seen`. */
function mergeTyped(seen: DraftRecord, typed: string, draft: DraftRecord): string {
  return seen.revision === draft.revision ? typed : mergeTexts(seen.text, typed, draft.text);
}

/**
 * Applies a change of the user, who has `seen` this version of the draft. Once the text of returned messages is edited, it is
 * ordinary text; their files still belong to them.
 */
export function changeDraft(
  draft: DraftRecord,
  change: Partial<DraftContent>,
  seen: DraftRecord = draft,
): DraftRecord {
  const next = { ...draft, ...change };
  if (change.text !== undefined) next.text = mergeTyped(seen, change.text, draft);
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

/** The draft's text. A returned message that was not edited is sent again exactly as it was. */
export function textToSend({ text, returned }: DraftRecord): string {
  return returned.length > 0 && text === linesOf(returned) ? text.slice(0, -1) : text;
}

// Sending ----------------------------------------------------------------------------------------------------------

/** Moves the message out of the draft, so that the user can write the next one. */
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

/** The service has confirmed a message, under `arrivedId` if it is known. No other message can have that id. */
export function confirmSent(draft: DraftRecord, id: string, arrivedId = 0): DraftRecord {
  const rest = withoutReturned(draft, (message) => message.id === id);
  return {
    ...rest,
    sending: rest.sending.filter((message) => message.id !== id).map(laterThan(arrivedId)),
    returned: rest.returned.map(laterThan(arrivedId)),
  };
}

/**
 * Returns unconfirmed messages to the draft: after those that were returned earlier, and before what the user has written
 * since. The draft keeps its own file and reply target if it has them.
 */
export function returnToDraft(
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
    // A message can have only one file, so the address of this one is kept in the text.
    const text = [message.text, message.file.address].filter(Boolean).join('\n');
    return { ...message, text, file: undefined, after: undefined };
  });
  const sending = draft.sending.filter((message) => !isWanted(message));
  return withReturned({ ...draft, sending, file, files, replyTo, mentions }, [
    ...draft.returned,
    ...returned,
  ]);
}

/** Replaces the returned messages, and keeps the text that the user has typed after them. */
function withReturned(draft: DraftRecord, returned: readonly UnconfirmedMessage[]): DraftRecord {
  const typed = draft.text.slice(linesOf(draft.returned).length);
  return { ...draft, text: linesOf(returned) + typed, returned };
}

/** Removes returned messages from the draft, with their files and reply target. */
function withoutReturned(draft: DraftRecord, isGone: (message: UnconfirmedMessage) => boolean): DraftRecord {
  const removed = draft.returned.filter(isGone);
  const left = draft.returned.filter((message) => !removed.includes(message));
  const rest = withReturned(draft, left);
  if (removed.length === 0) return rest;
  const isFileSent = removed.some(({ file }) => file && file.address === draft.file?.address);
  const sentFiles = new Set(removed.flatMap(({ files = [] }) => files.map(({ id }) => id)));
  return {
    ...rest,
    file: isFileSent ? undefined : draft.file,
    files: draft.files?.filter(({ id }) => !sentFiles.has(id)),
    replyTo: rest.text.trim() ? draft.replyTo : undefined,
  };
}

// Messages that have arrived although their reply was lost ----------------------------------------------------------

/**
 * Returns a function that gives the id under which the service has a message. A user may send the same text twice, so each
 * arrived message is matched only once.
 */
function matchArrived(arrived: readonly ArrivedMessage[]) {
  const matched = new Set<number>();
  return ({ after, text, file }: UnconfirmedMessage): number | undefined => {
    if (after === undefined) return undefined;
    const found = arrived.find(
      (each) =>
        each.id > after &&
        !matched.has(each.id) &&
        (file ? each.file === file.address : each.text.trim() === text.trim()),
    );
    if (found) matched.add(found.id);
    return found?.id;
  };
}

/** The messages whose request is running and that have not arrived yet. */
export function stillUnconfirmed(
  { sending }: Pick<DraftRecord, 'sending'>,
  arrived: readonly ArrivedMessage[],
): UnconfirmedMessage[] {
  const arrivalOf = matchArrived(arrived);
  return sending.filter((message) => arrivalOf({ ...message, after: message.after ?? 0 }) === undefined);
}

/** The returned messages that have arrived after all, with their ids at the service. */
export function findArrived(
  { sending, returned }: DraftRecord,
  arrived: readonly ArrivedMessage[],
): ReadonlyMap<UnconfirmedMessage, number> {
  const arrivalOf = matchArrived(arrived);
  // Of two messages with the same text, the arrived one is taken for the one whose request is still running.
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
  // The ids found are taken: another returned message with the same text can only be a later one.
  const returned = rest.returned.map((message) => {
    const twins = [...found].filter(([{ text }]) => text === message.text);
    return laterThan(Math.max(0, ...twins.map(([, id]) => id)))(message);
  });
  return { ...rest, returned };
}
