// The groups and the order of the channels in the side panel.
import type { CachedChannel, CachedMessagePreview } from '@corvantile/state/channel/channel-records.ts';
import { hasChannelLinks } from '@/lib/channels/channel-links.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';

export const CHANNEL_ACTIVE_WINDOW_MS = 24 * 60 * 60 * 1000;
export const CHANNEL_GROUPS = ['pinned', 'active', 'linked', 'quiet'] as const;
export type ChannelGroup = (typeof CHANNEL_GROUPS)[number];

export interface ChannelEntry {
  channel: CachedChannel;
  lastMessage: CachedMessagePreview | undefined;
  /** The last message is being loaded. */
  isAwaited?: boolean;
}

/** A search also finds channels that the user has not joined. */
export function isListed(channel: CachedChannel, search: string, showArchived: boolean): boolean {
  if (channel.is_archived && !showArchived) return false;
  if (!search) return channel.is_member === true;
  return searchFor(search)(channel.name, channel.description);
}

export const lastActivity = ({ channel, lastMessage }: ChannelEntry) =>
  lastMessage ? lastMessage.timestamp : channel.updated_at;

export function classifyChannel(entry: ChannelEntry, now: number): ChannelGroup {
  if (entry.channel.is_pinned) return 'pinned';
  const age = now - Date.parse(lastActivity(entry) || '');
  if (age < CHANNEL_ACTIVE_WINDOW_MS) return 'active';
  return hasChannelLinks(entry.channel) ? 'linked' : 'quiet';
}

/** Each group is sorted by the last activity, the newest first. */
export function groupChannels(
  entries: readonly ChannelEntry[],
  now = Date.now(),
): Readonly<Partial<Record<ChannelGroup, readonly ChannelEntry[]>>> {
  const newestFirst = entries.toSorted((one, other) =>
    (lastActivity(other) || '').localeCompare(lastActivity(one) || ''),
  );
  return Object.groupBy(newestFirst, (entry) => classifyChannel(entry, now));
}
