// What the user has read in all channels: counts of unread messages and mentions, cursors, and marks set by hand.
import { ReplaceChannelUnreadCountsRequestSchema } from '@corvantile/schema/channel_state';
import { type AnyId, decodeMessage, type EncodedMessage, encodeMessage } from '../messages/encoded.ts';
import { isJsonObject, parseJson } from '../messages/json-text.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { keepIfSame } from '../records/same-record.ts';

/** Counts by channel id. */
export type ChannelCounts = Readonly<Record<number, number>>;

function without(counts: ChannelCounts, channelId: number): ChannelCounts {
  if (!(channelId in counts)) return counts;
  const { [channelId]: _removed, ...others } = counts;
  return others;
}

function countsFromMap(map: { [id: string]: number | bigint }): ChannelCounts {
  return Object.fromEntries(Object.entries(map).map(([id, count]) => [id, Number(count)]));
}

function countsFromJson(json: string, known: ChannelCounts): ChannelCounts {
  const counts = parseJson(json);
  return isJsonObject(counts) ? keepIfSame(known, counts as ChannelCounts) : known;
}

/** The fresh counts, except for the given channels, which keep theirs. */
function replacedExcept(fresh: ChannelCounts, now: ChannelCounts, kept: ReadonlySet<number>): ChannelCounts {
  const entries = (counts: ChannelCounts, ofKept: boolean) =>
    Object.entries(counts).filter(([id]) => kept.has(Number(id)) === ofKept);
  return Object.fromEntries([...entries(fresh, false), ...entries(now, true)]);
}

export class ChannelReadState {
  readonly #lastRead = new Map<number, number>();
  readonly #arrivals = new ChangeTimes<number>();
  #unread: ChannelCounts = {};
  #mentions: ChannelCounts = {};
  #markedUnread: ReadonlySet<number> = new Set();

  // Each is the same object until something in it changes.

  get unread(): ChannelCounts {
    return this.#unread;
  }

  get mentions(): ChannelCounts {
    return this.#mentions;
  }

  /** Channels that the user marked unread by hand. */
  get markedUnread(): ReadonlySet<number> {
    return this.#markedUnread;
  }

  /** -1 when it was never fetched; 0 when nothing has been read yet. */
  lastReadId(channelId: AnyId): number {
    return this.#lastRead.get(Number(channelId)) ?? -1;
  }

  /** All of it, for `replace` in another window. */
  encoded(): Uint8Array {
    const lastRead = [...this.#lastRead].map(([id, messageId]) => [id, BigInt(messageId)]);
    return encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {
      counts: { ...this.#unread },
      mentions: { ...this.#mentions },
      lastRead: Object.fromEntries(lastRead),
      manuallyUnread: Object.fromEntries([...this.#markedUnread].map((id) => [id, true])),
    });
  }

  /**
   * Counts and marks are replaced whole; cursors only move forward, and those not named stay. A summary that was
   * written before the user read on in a channel, or before something arrived there, is ignored for that channel.
   * `askedAt`: when it was asked for.
   */
  replace(request: EncodedMessage, askedAt?: number): void {
    const summary = decodeMessage(ReplaceChannelUnreadCountsRequestSchema, request);
    const unread = countsFromMap(summary.counts);
    const newerHere = new Set(
      this.#arrivals.since(askedAt).filter((id) => (this.#unread[id] ?? 0) > (unread[id] ?? 0)),
    );
    for (const [id, messageId] of Object.entries(summary.lastRead)) {
      const known = this.#lastRead.get(Number(id)) ?? -1;
      if (Number(messageId) < known) newerHere.add(Number(id));
      else this.#lastRead.set(Number(id), Number(messageId));
    }
    this.#unread = keepIfSame(this.#unread, replacedExcept(unread, this.#unread, newerHere));
    const mentions = countsFromMap(summary.mentions);
    this.#mentions = keepIfSame(this.#mentions, replacedExcept(mentions, this.#mentions, newerHere));
    const marked = Object.entries(summary.manuallyUnread).filter(([, isMarked]) => isMarked);
    this.#markedUnread = new Set([
      ...marked.map(([id]) => Number(id)).filter((id) => !newerHere.has(id)),
      ...[...this.#markedUnread].filter((id) => newerHere.has(id)),
    ]);
  }

  replaceUnread(json: string): void {
    this.#unread = countsFromJson(json, this.#unread);
  }

  replaceMentions(json: string): void {
    this.#mentions = countsFromJson(json, this.#mentions);
  }

  /** A message of another user has arrived. */
  countArrival(channelId: number, isMention: boolean): void {
    this.incrementUnread(channelId);
    this.#arrivals.note(channelId);
    if (isMention) {
      this.#mentions = { ...this.#mentions, [channelId]: (this.#mentions[channelId] ?? 0) + 1 };
    }
  }

  incrementUnread(channelId: number): void {
    this.#unread = { ...this.#unread, [channelId]: (this.#unread[channelId] ?? 0) + 1 };
  }

  clearUnread(channelId: number): void {
    this.#unread = without(this.#unread, channelId);
    if (this.#markedUnread.has(channelId)) {
      this.#markedUnread = new Set([...this.#markedUnread].filter((marked) => marked !== channelId));
    }
  }

  clearMentions(channelId: number): void {
    this.#mentions = without(this.#mentions, channelId);
  }

  /** Only ever forward. */
  advanceLastRead(channelId: number, messageId: number): void {
    if (messageId > (this.#lastRead.get(channelId) ?? 0)) this.#lastRead.set(channelId, messageId);
  }

  clear(): void {
    this.#lastRead.clear();
    this.#unread = {};
    this.#mentions = {};
    this.#markedUnread = new Set();
  }
}
