// The messages of one channel, oldest first, as far as they are loaded.
import { derivedList, oncePerRecord } from '../records/derived-list.ts';
import { RecentNews } from '../records/recent-news.ts';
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

export const NO_MESSAGES: MessagesView = { messages: [], hasMore: false };

/** How long the core may take to hear of a page that a window has fetched. */
const PAGE_REACHES_CORE_MS = 5000;

/** A channel's snapshots repeat every message's text after every event. */
const messageText = oncePerRecord((message: ProjectedChannelMessage) => JSON.stringify(message));

export class ChannelMessages {
  readonly #list = new RecordList<ProjectedChannelMessage, number>((message) => message.id);
  readonly #news = new RecentNews();
  #hasMore: boolean;
  #pagedAt = 0;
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

  get json(): string {
    return `{"messages":[${this.#list.items.map(messageText).join(',')}],"has_more":${this.#hasMore}}`;
  }

  has(id: number): boolean {
    return this.#list.has(id);
  }

  /**
   * The newest page, and when it was asked for. `keepsOlder`: older messages that are known stay where the page reaches
   * them. Where it doesn't, those in between are missing, and the older ones are let go: they load again as older pages.
   */
  takeNewest(
    page: readonly ProjectedChannelMessage[],
    hasMore: boolean,
    keepsOlder: boolean,
    askedAt?: number,
  ): void {
    const reachesKnown = keepsOlder && hasMore && page.some((message) => this.#list.has(message.id));
    const older = reachesKnown ? this.#before(page) : [];
    this.#list.replaceAll([...older, ...page]);
    if (older.length === 0) this.#hasMore = hasMore;
    this.#pagedAt = Date.now();
    this.#news.tellAgainSince(askedAt);
  }

  /** A page of older messages. Those that are known already stand once. */
  takeOlder(page: readonly ProjectedChannelMessage[], hasMore: boolean, askedAt?: number): void {
    const last = page.at(-1);
    const older = last && hasMore ? this.#before(page) : [];
    const newer = last ? this.#list.items.filter(({ id }) => id > last.id) : this.#list.items;
    this.#list.replaceAll([...older, ...page, ...newer]);
    if (older.length === 0) this.#hasMore = hasMore;
    this.#news.tellAgainSince(askedAt);
  }

  /**
   * The core's list. While the core can't have heard of the last page, its list may begin later than this one; then the
   * messages before it stay.
   */
  takeSnapshot(messages: readonly ProjectedChannelMessage[], hasMore: boolean): void {
    const before = this.#list.items;
    const mayLag = hasMore && Date.now() - this.#pagedAt < PAGE_REACHES_CORE_MS;
    const older = mayLag ? this.#before(messages) : [];
    this.#list.replaceAll([...older, ...messages]);
    if (older.length === 0) this.#hasMore = hasMore;

    const known = new Set(before);
    const changed = this.#list.items.filter((message) => !known.has(message));
    const first = messages[0]?.id ?? Number.POSITIVE_INFINITY;
    const deleted = before.filter(({ id }) => id >= first && !this.#list.has(id));
    this.#news.remember(() => {
      for (const message of changed) this.#put(message);
      for (const { id } of deleted) this.#list.remove(id);
    });
  }

  /** At the end, unless it is there. False when it was. */
  append(message: ProjectedChannelMessage): boolean {
    if (this.#list.has(message.id)) return false;
    this.#list.append([message]);
    this.#news.remember(() => this.#put(message));
    return true;
  }

  update(id: number, patch: Partial<ProjectedChannelMessage>): void {
    this.#tell(() => this.#list.update(id, (message) => ({ ...message, ...patch })));
  }

  remove(id: number): void {
    this.#tell(() => this.#list.remove(id));
  }

  #tell(change: () => void): void {
    change();
    this.#news.remember(change);
  }

  /** In its place, or at the end when it is newer than the others. One from before the first stays away. */
  #put(message: ProjectedChannelMessage): void {
    const last = this.#list.items.at(-1);
    if (this.#list.update(message.id, () => message)) return;
    if (!last || message.id > last.id) this.#list.append([message]);
  }

  #before([first]: readonly ProjectedChannelMessage[]): ProjectedChannelMessage[] {
    return this.#list.items.filter(({ id }) => id < (first?.id ?? Number.POSITIVE_INFINITY));
  }
}
