/*
 * Checks the grouping and listing of channels against a fixed `NOW`, and the mark that an unread
 * state leads to. `channel` and `said` build the records, and each test overrides only the fields
 * it is about.
 */
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { expect, test } from 'vitest';
import { groupChannels, isListed } from './channel-groups.ts';
import { unreadMark } from './unread-mark.ts';

const NOW = Date.parse('2026-05-02T12:00:00Z');
/**
 * The id is the length of the name, so `linked`, `active` and `busier` all have 6. Tell channels
 * apart by name here.
 */
const channel = (name: string, more: Partial<CachedChannel> = {}): CachedChannel => ({
  id: name.length,
  name,
  visibility: 'public',
  is_archived: false,
  is_member: true,
  created_at: '',
  updated_at: '2026-01-01T00:00:00Z',
  ...more,
});
const said = (timestamp: string) => ({ sender_name: 'Ada', content_preview: '', timestamp });

test('groups channels by pin, a day’s activity and links, the newest first', () => {
  // The window is exclusive: `linked` spoke exactly 24 hours before `NOW` and is no longer active,
  // while `active` is one second younger. `quiet` has no message, so its `updated_at` in January
  // counts.
  const groups = groupChannels(
    [
      { channel: channel('quiet'), lastMessage: undefined },
      { channel: channel('linked', { repository_id: 3 }), lastMessage: said('2026-05-01T12:00:00Z') },
      { channel: channel('active'), lastMessage: said('2026-05-01T12:00:01Z') },
      { channel: channel('busier'), lastMessage: said('2026-05-02T11:00:00Z') },
      { channel: channel('pinned', { is_pinned: true }), lastMessage: said('2026-05-02T11:00:00Z') },
    ],
    NOW,
  );
  const names = Object.entries(groups).map(([group, entries]) => [group, entries.map((e) => e.channel.name)]);
  expect(Object.fromEntries(names)).toEqual({
    pinned: ['pinned'],
    active: ['busier', 'active'],
    linked: ['linked'],
    quiet: ['quiet'],
  });
});

test('only a search finds channels that the user has not joined', () => {
  const other = channel('harbour', { is_member: false, description: 'Ships and Piers' });
  // `pier` matches only the description, and in another case.
  expect([isListed(other, '', false), isListed(other, 'pier', false)]).toEqual([false, true]);
  const old = channel('old', { is_archived: true });
  // The archive check comes before the search, so even a matching name stays hidden.
  expect([isListed(old, 'old', false), isListed(old, '', true)]).toEqual([false, true]);
});

test.each([
  [{ unreadCount: 3 }, 'count'],
  [{ unreadCount: 5, isSelected: true }, undefined],
  [{ unreadCount: 5, isSelected: true, mentionCount: 1 }, 'count'],
  [{ unreadCount: 3, isMuted: true }, 'quiet-dot'],
  [{ unreadCount: 3, isMuted: true, mentionCount: 1 }, 'count'],
  [{ manuallyUnread: true }, 'dot'],
  [{ manuallyUnread: true, isSelected: true }, undefined],
  [{ mentionCount: 2 }, undefined],
])('%o is marked by %s', (state, mark) => {
  // Mentions without unread messages give no mark, as the last row shows.
  const rest = { unreadCount: 0, mentionCount: 0, manuallyUnread: false, isMuted: false, isSelected: false };
  expect(unreadMark({ ...rest, ...state })).toBe(mark);
});
