// The messages of one channel, oldest first, as far as they are loaded.
import { derivedList, oncePerRecord } from '../records/derived-list.ts';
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

/** A channel's snapshots repeat every message's text after every event. */
const messageText = oncePerRecord((message: ProjectedChannelMessage) => JSON.stringify(message));

export class ChannelMessages {
  readonly #list = new RecordList<ProjectedChannelMessage, number>((message) => message.id);
  #hasMore: boolean;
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

  replaceAll(messages: readonly ProjectedChannelMessage[], hasMore: boolean): void {
    this.#list.replaceAll(messages);
    this.#hasMore = hasMore;
  }

  /** An older page goes in front, without the messages that are there already. */
  prepend(page: readonly ProjectedChannelMessage[], hasMore: boolean): void {
    this.#list.prepend(page.filter((message) => !this.#list.has(message.id)));
    this.#hasMore = hasMore;
  }

  /**
   * Lays a fetched page over what is known, by id: older messages that another window loaded stay, and so do newer
   * ones that arrived while the page was on its way. When the newest page doesn't reach what is known, the messages
   * in between are missing, and the older ones are let go: they load again as older pages.
   */
  merge(page: readonly ProjectedChannelMessage[], hasMore: boolean, which: 'newest' | 'older'): void {
    const known = this.#list.items;
    const oldest = page[0]?.id ?? Number.POSITIVE_INFINITY;
    const newest = page.at(-1)?.id ?? Number.NEGATIVE_INFINITY;
    const reachesKnown = which === 'older' || page.some((message) => this.#list.has(message.id));
    const older = hasMore && reachesKnown ? known.filter((message) => message.id < oldest) : [];
    const newer = page.length > 0 ? known.filter((message) => message.id > newest) : [];
    if (page.length === 0 && which === 'older') {
      this.#hasMore = false;
      return;
    }
    this.#list.replaceAll([...older, ...page, ...newer]);
    if (older.length === 0) this.#hasMore = hasMore;
  }

  /** At the end, unless it is there. False when it was. */
  append(message: ProjectedChannelMessage): boolean {
    if (this.#list.has(message.id)) return false;
    this.#list.append([message]);
    return true;
  }

  update(id: number, patch: Partial<ProjectedChannelMessage>): boolean {
    return this.#list.update(id, (message) => ({ ...message, ...patch }));
  }

  remove(id: number): void {
    this.#list.remove(id);
  }
}
