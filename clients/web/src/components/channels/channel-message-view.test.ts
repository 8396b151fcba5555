import { expect, test } from 'vitest';
import { type ChannelMessageView, continuesGroup, extractMentionMap } from './channel-message-view.ts';

test('finds the mentions at any depth of a message', () => {
  const mention = (display: string, entity_type: string, entity_key: string) => ({
    type: 'mention',
    display,
    entity_type,
    entity_key,
  });
  const content = {
    schema_version: 1,
    blocks: [
      { type: 'paragraph', elements: [{ type: 'text', text: 'Hi' }, mention('ada', 'user', '7')] },
      { type: 'list', items: [[{ type: 'paragraph', elements: [mention('map', 'pod', 'a1')] }]] },
      { type: 'table', rows: [{ cells: [{ elements: [mention('all', 'channel', '1')] }] }] },
    ],
  };
  expect(extractMentionMap(content)).toEqual({
    ada: { entity_type: 'user', entity_key: '7' },
    map: { entity_type: 'pod', entity_key: 'a1' },
  });
  expect(extractMentionMap(undefined)).toEqual({});
});

test('a sender goes on for five minutes, until midnight, and not past a notice', () => {
  const at = (time: string, more: Partial<ChannelMessageView> = {}): ChannelMessageView => ({
    id: 1,
    body: '',
    mentioned: {},
    messageType: 'text',
    createdAt: `2026-03-0${time}`,
    user: { id: 7, username: 'ada' },
    ...more,
  });
  const first = at('1T23:54:00');
  expect(continuesGroup(at('1T23:58:59'), first)).toBe(true);
  expect(continuesGroup(at('1T23:59:00'), first)).toBe(false);
  expect(continuesGroup(at('2T00:00:00'), at('1T23:59:59'))).toBe(false);
  expect(continuesGroup(at('1T23:55:00', { user: undefined, pod: { podKey: 'a' } }), first)).toBe(false);
  expect(continuesGroup(at('1T23:55:00'), at('1T23:54:30', { messageType: 'system' }))).toBe(false);
});
