/*
 * Checks the limits within which `continuesGroup` joins a message to the previous one.
 */
import { expect, test } from 'vitest';
import { type ChannelMessageView, continuesGroup } from './channel-message-view.ts';

test('a sender goes on for five minutes, until midnight, and not past a notice', () => {
  const at = (time: string, more: Partial<ChannelMessageView> = {}): ChannelMessageView => ({
    id: 1,
    body: '',
    messageType: 'text',
    createdAt: `2026-03-0${time}`,
    user: { id: 7, username: 'ada' },
    ...more,
  });
  const first = at('1T23:54:00');
  // 23:58:59 is 299 seconds after `first` and still joins; 23:59:00 is exactly 300 and doesn't.
  // The times have no zone, so they are read as local time, like the midnight they are compared
  // by.
  expect(continuesGroup(at('1T23:58:59'), first)).toBe(true);
  expect(continuesGroup(at('1T23:59:00'), first)).toBe(false);
  expect(continuesGroup(at('2T00:00:00'), at('1T23:59:59'))).toBe(false);
  expect(continuesGroup(at('1T23:55:00', { user: undefined, pod: { podKey: 'a' } }), first)).toBe(false);
  expect(continuesGroup(at('1T23:55:00'), at('1T23:54:30', { messageType: 'system' }))).toBe(false);
});
