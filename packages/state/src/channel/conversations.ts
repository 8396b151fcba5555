// The messages of all channels that are loaded, and the newest one of those that are only listed.
import type { AnyId } from '../messages/encoded.ts';
import { ChannelMessages } from './channel-messages.ts';
import type { ProjectedChannelMessage } from './channel-records.ts';

export class Conversations {
  readonly #loaded = new Map<number, ChannelMessages>();
  /** The newest message, from a request for the channel list's preview. */
  readonly #newest = new Map<number, ProjectedChannelMessage>();

  /** Nothing for a channel of which no message is loaded. */
  find(channelId: AnyId): ChannelMessages | undefined {
    return this.#loaded.get(Number(channelId));
  }

  /** `olderExist`: what a list is assumed to lack when it begins with a message that just arrived. */
  of(channelId: AnyId, olderExist = false): ChannelMessages {
    const id = Number(channelId);
    let messages = this.#loaded.get(id);
    if (!messages) {
      messages = new ChannelMessages(olderExist);
      this.#loaded.set(id, messages);
    }
    return messages;
  }

  newest(channelId: AnyId): ProjectedChannelMessage | undefined {
    const loaded = this.find(channelId)?.projected.at(-1);
    const told = this.#newest.get(Number(channelId));
    return told && told.id > (loaded?.id ?? 0) ? told : loaded;
  }

  /** For the channel list: the channel's messages stay as they are. */
  setNewest(channelId: AnyId, message: ProjectedChannelMessage | undefined): void {
    if (message) this.#newest.set(Number(channelId), message);
    else this.#newest.delete(Number(channelId));
  }

  remove(channelId: AnyId, messageId: AnyId): void {
    const id = Number(channelId);
    this.of(id, true).remove(Number(messageId));
    if (this.#newest.get(id)?.id === Number(messageId)) this.#newest.delete(id);
  }

  forgetExcept(channelIds: ReadonlySet<number>): void {
    for (const id of [...this.#loaded.keys()]) if (!channelIds.has(id)) this.#loaded.delete(id);
  }

  clear(): void {
    this.#loaded.clear();
    this.#newest.clear();
  }
}
