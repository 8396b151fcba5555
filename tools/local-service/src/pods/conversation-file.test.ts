/*
 * Fills a real conversation file in a temporary folder with far more events than takeUp keeps,
 * then checks which ones are left.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { ConversationFile } from './conversation-file.ts';

test('a loop that goes on with one conversation for years takes up its newest tasks, each of them whole', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-conversation-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const file = new ConversationFile(join(folder, 'loop'));
  for (let run = 1; run <= 800; run++) {
    file.append({ type: 'contentChunk', role: 'user', text: `Task ${run}` });
    for (const word of ['All ', 'is ', `well ${run}`]) {
      file.append({ type: 'contentChunk', role: 'assistant', text: word });
    }
    file.append({ type: 'sessionState', state: 'idle' });
  }
  const { events } = file.takeUp('another pod');
  // Each run merges into three events, 2400 in all. The surplus of 1400 ends inside run 467, so
  // the cut moves on to task 468 and 999 events stay.
  expect(events.length).toBeLessThanOrEqual(1000);
  expect(events[0]!.event).toMatchObject({ role: 'user' });
  expect(events.slice(-3).map(({ event }) => event)).toMatchObject([
    { text: 'Task 800' },
    { text: 'All is well 800' },
    { state: 'idle' },
  ]);
  // The shortened file was written back, so reading it again cuts nothing more.
  expect(file.takeUp('another pod').events).toEqual(events);
});
