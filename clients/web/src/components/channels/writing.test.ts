// Mentions in a text, and the order in which messages are sent.
import { expect, test } from 'vitest';
import { enqueueSend } from '@/lib/drafts/send-queue.ts';
import { getMentionQuery, mentionsInText } from './mention-text.ts';

// The caret stands at the end of each text, and the last column is the index of the "@". In the
// third row the line break is character 3, so the "@" is at 4. An "@" right after a letter, or
// with a space after the name, asks for nothing.
test.each([
  ['@', '', 0],
  ['Hi @an', 'an', 3],
  ['one\n@jo', 'jo', 4],
  ['mail@an', undefined, undefined],
  ['@an ', undefined, undefined],
  ['no', undefined, undefined],
])('%j asks for names with %j', (text, query, startIndex) => {
  const found = getMentionQuery(text, text.length);
  expect([found?.query, found?.startIndex]).toEqual([query, startIndex]);
});

test('sends only the mentions that are still in the text', () => {
  const ada = { entity_type: 'user', entity_key: '7' } as const;
  const map = { entity_type: 'pod', entity_key: 'a1' } as const;
  expect(mentionsInText('Ask @ada', { ada, map })).toEqual({ ada });
  expect(mentionsInText('Ask nobody', { ada, map })).toBeUndefined();
  // Picked by mistake first: its name starts like the one that is in the text now.
  const other = { entity_type: 'pod', entity_key: 'b2' } as const;
  expect(mentionsInText('@map-2, go on', { map, 'map-2': other })).toEqual({ 'map-2': other });
});

test('sends one message after the other, past one that fails', async () => {
  const arrived: string[] = [];
  const first = Promise.withResolvers<void>();
  const send = (text: string, work: () => Promise<void>) =>
    enqueueSend('here', async () => {
      await work();
      arrived.push(text);
    });
  const refused = send('first', () => first.promise);
  const sent = [send('second', async () => {}), send('third', async () => {})];
  // Rejected only now, when the other two are already queued behind it. The first never reaches
  // its push, since awaiting its work throws.
  first.reject(new Error('offline'));
  await expect(refused).rejects.toThrow('offline');
  await Promise.all(sent);
  expect(arrived).toEqual(['second', 'third']);
});
