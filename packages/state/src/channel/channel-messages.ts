// The messages of one channel, oldest first, as far as they are loaded.
import { ChangeTimes } from '../records/change-times.ts';
import { derivedList, oncePerRecord } from '../records/derived-list.ts';
import { REPLY_REACHES_CORE_MS } from '../records/recent-replies.ts';
import { RecordList } from '../records/record-list.ts';
import {
  type CachedChannelMessage,
  fromCoreProjection,
  type ProjectedChannelMessage,
} from './channel-records.ts';

/** What a message list shows. */
export interface MessagesView {
  readonly messages: readonly CachedChannelMessage[];
  /** The service has older messages. */
  readonly hasMore: boolean;
}

/** Most messages that are kept of a channel that is not on show: more than the page with which it opens. */
const KEPT_UNSEEN = 100;

export const NO_MESSAGES: MessagesView = { messages: [], hasMore: false };

/** A channel's snapshots repeat every message's text after every event. */
const messageText = oncePerRecord((message: ProjectedChannelMessage) => JSON.stringify(message));

export class ChannelMessages {
  readonly #list = new RecordList<ProjectedChannelMessage, number>((message) => message.id);
  readonly #changeTimes = new ChangeTimes<number>();
  /** Edits of messages that are not loaded, kept while a page with their former texts may still arrive. */
  readonly #corrections = new Map<number, Partial<ProjectedChannelMessage>>();
  #hasMore: boolean;
  /** The newest page that this window has fetched, until a snapshot shows that the core has it. */
  #unheardPage: { newestId: number; takenAt: number } | undefined;
  /** Content and mentions are parsed once a message. */
  readonly #parsed = derivedList(fromCoreProjection);
  #view: MessagesView = NO_MESSAGES;

  constructor(hasMore = false) {
    this.#hasMore = hasMore;
  }

  get hasMore(): boolean {
    return this.#hasMore;
  }

  get projected(): readonly ProjectedChannelMessage[] {
    return this.#list.items;
  }

  /** The same object until something changes. */
  get view(): MessagesView {
    const messages = this.#parsed(this.#list.items);
    if (messages !== this.#view.messages || this.#view.hasMore !== this.#hasMore) {
      this.#view = { messages, hasMore: this.#hasMore };
    }
    return this.#view;
  }

  /**
   * As JSON text. With `sinceId` it begins right before that message and is marked as a continuation, so that a long
   * conversation isn't sent again for every message.
   */
  json(sinceId = 0): string {
    const { items } = this.#list;
    const start =
      sinceId > 0
        ? Math.max(
            items.findLastIndex(({ id }) => id < sinceId),
            0,
          )
        : 0;
    const texts = items.slice(start).map(messageText).join(',');
    const continues = start > 0 ? ',"continues":true' : '';
    return `{"messages":[${texts}],"has_more":${start > 0 || this.#hasMore}${continues}}`;
  }

  /**
   * The newest page, and when it was asked for. `keepsOlder`: older messages that are known stay where the page reaches
   * them. Where it doesn't, those in between are missing, and the older ones are dropped: they load again as older
   * pages.
   */
  takeNewest(
    page: readonly ProjectedChannelMessage[],
    hasMore: boolean,
    keepsOlder: boolean,
    askedAt?: number,
  ): void {
    // By its first message: later ones may have come by events after the connection was lost.
    const reachesKnown = keepsOlder && hasMore && page[0] !== undefined && this.#list.has(page[0].id);
    const older = reachesKnown ? this.#before(page) : [];
    this.#takeReply([...older, ...page], askedAt);
    if (older.length === 0) this.#hasMore = hasMore;
    this.#unheardPage = { newestId: page.at(-1)?.id ?? 0, takenAt: Date.now() };
  }

  /** A page of older messages. Those that are known already stand once. */
  takeOlder(page: readonly ProjectedChannelMessage[], hasMore: boolean, askedAt?: number): void {
    const last = page.at(-1);
    const older = last && hasMore ? this.#before(page) : [];
    const newer = last ? this.#list.items.filter(({ id }) => id > last.id) : this.#list.items;
    this.#takeReply([...older, ...page, ...newer], askedAt);
    if (older.length === 0) this.#hasMore = hasMore;
  }

  /**
   * The core's list, or with `isEnd` the end of it, which continues what is known here. A list that begins after a page
   * which the core can't have yet continues that page.
   */
  takeSnapshot(messages: readonly ProjectedChannelMessage[], hasMore: boolean, isEnd = false): void {
    const page = this.#unheardPage;
    const first = messages[0]?.id ?? Number.POSITIVE_INFINITY;
    const reachesKnown = isEnd && this.#list.has(first);
    const continues =
      hasMore && page && first > page.newestId && Date.now() - page.takenAt < REPLY_REACHES_CORE_MS;
    if (!continues) this.#unheardPage = undefined;
    const keepsOlder = continues || reachesKnown;
    // With thousands of messages before it, a new one costs no more than the end that it comes with.
    const start = keepsOlder ? this.#positionFrom(first) : 0;
    const before = this.#list.items.slice(start);
    const older = keepsOlder ? before.filter(({ id }) => id < first) : [];
    this.#list.replaceFrom(start, [...older, ...messages]);
    if (start === 0 && older.length === 0) this.#hasMore = hasMore;

    const known = new Set(before);
    const changed = this.#list.items.slice(start).filter((message) => !known.has(message));
    const deleted = before.filter(({ id }) => id >= first && !this.#list.has(id));
    for (const { id } of [...changed, ...deleted]) this.#changeTimes.note(id);
  }

  /**
   * Adds a new message; false when it was there already. The reply to a message that this user has sent may come before
   * the event of an earlier message: that one is put before it.
   */
  add(message: ProjectedChannelMessage): boolean {
    if (this.#list.has(message.id)) return false;
    const { items } = this.#list;
    const place = items.findLastIndex(({ id }) => id < message.id) + 1;
    if (place === items.length) this.#list.append([message]);
    else this.#list.replaceFrom(place, [message, ...items.slice(place)]);
    this.#changeTimes.note(message.id);
    return true;
  }

  update(id: number, patch: Partial<ProjectedChannelMessage>): void {
    const isListed = this.#list.update(id, (message) => ({ ...message, ...patch }));
    this.#changeTimes.note(id);
    if (isListed) return;
    this.#corrections.set(id, patch);
    const recent = new Set(this.#changeTimes.since(0));
    for (const corrected of this.#corrections.keys()) {
      if (!recent.has(corrected)) this.#corrections.delete(corrected);
    }
  }

  remove(id: number): void {
    this.#list.remove(id);
    this.#corrections.delete(id);
    this.#changeTimes.note(id);
  }

  /**
   * Drops older messages while the channel is not on show; they load again as pages. Many at once, since each time
   * costs as much as dropping one.
   */
  dropOlder(): void {
    const { items } = this.#list;
    if (items.length <= 2 * KEPT_UNSEEN) return;
    this.#list.replaceAll(items.slice(-KEPT_UNSEEN));
    this.#hasMore = true;
  }

  /** Events about a message that came after the request are newer than the reply. */
  #takeReply(messages: readonly ProjectedChannelMessage[], askedAt: number | undefined): void {
    const newer = this.#changeTimes.since(askedAt).map((id) => ({ id, known: this.#list.find(id) }));
    this.#list.replaceAll(messages);
    for (const { id, known } of newer) {
      const last = this.#list.items.at(-1);
      const correction = this.#corrections.get(id);
      if (!known && correction) this.#list.update(id, (message) => ({ ...message, ...correction }));
      else if (!known) this.#list.remove(id);
      else if (!this.#list.update(id, () => known) && id > (last?.id ?? 0)) this.#list.append([known]);
    }
  }

  /** Where the messages from this one on begin. */
  #positionFrom(firstId: number): number {
    const { items } = this.#list;
    const position = items.findIndex(({ id }) => id >= firstId);
    return position === -1 ? items.length : position;
  }

  #before([first]: readonly ProjectedChannelMessage[]): ProjectedChannelMessage[] {
    return this.#list.items.filter(({ id }) => id < (first?.id ?? Number.POSITIVE_INFINITY));
  }
}
