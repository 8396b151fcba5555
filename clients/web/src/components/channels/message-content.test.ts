/*
 * Checks that `extractMentionMap` reaches mentions in paragraphs, nested lists and table cells,
 * and gives an empty map without content.
 */
import { expect, test } from 'vitest';
import { extractMentionMap, type StructuredMessageContent } from './message-content.ts';

test('finds the mentions at any depth of a message', () => {
  const mention = (display: string, entity_type: string, entity_key: string) => ({
    type: 'mention',
    display,
    entity_type,
    entity_key,
  });
  const content: StructuredMessageContent = {
    schema_version: 1,
    blocks: [
      { type: 'paragraph', elements: [{ type: 'text', text: 'Hi' }, mention('ada', 'user', '7')] },
      { type: 'list', items: [[{ type: 'paragraph', elements: [mention('map', 'pod', 'a1')] }]] },
      { type: 'table', rows: [{ cells: [{ elements: [mention('all', 'channel', '1')] }] }] },
    ],
  };
  // `all` is reached in its table cell too, but its type is `channel`, and only `user` and `pod`
  // mentions enter the map.
  expect(extractMentionMap(content)).toEqual({
    ada: { entity_type: 'user', entity_key: '7' },
    map: { entity_type: 'pod', entity_key: 'a1' },
  });
  expect(extractMentionMap(undefined)).toEqual({});
});
