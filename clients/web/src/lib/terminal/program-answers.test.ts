/*
 * Opens three terminals of one pod, each with a disposable stack in place of its window, and
 * follows which one answers as they are typed into, opened and closed. Inside `reading`, `claim`
 * only tells whether the terminal holds the lock; outside, it counts as typing and takes the lock.
 * Locks change hands asynchronously, so the outcomes are polled.
 */
import { afterEach, expect, it } from 'vitest';
import { ProgramAnswers } from './program-answers.ts';

const windows = [new DisposableStack(), new DisposableStack(), new DisposableStack()] as const;
afterEach(() => {
  for (const window of windows) window.dispose();
});

it('a program gets its answer from one terminal of its pod: the one that was typed into last', async () => {
  const terminals: ProgramAnswers[] = [];
  const open = (at: 0 | 1 | 2) => void terminals.push(new ProgramAnswers('pod', windows[at]));
  const type = (at: number) => terminals[at]?.claim();
  const whoAnswers = () =>
    terminals.map((terminal) => {
      let answers = false;
      terminal.reading(() => {
        answers = terminal.claim();
      })(new Uint8Array());
      return answers;
    });
  open(0);
  open(1);
  await expect.poll(whoAnswers).toEqual([true, false]);
  type(1);
  await expect.poll(whoAnswers).toEqual([false, true]);
  // A window that comes later, or is loaded anew, finds one that answers.
  open(2);
  // Nothing is to change here, and a poll would pass at once, before the new terminal could have
  // taken the lock.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(whoAnswers()).toEqual([false, true, false]);
  type(0);
  await expect.poll(whoAnswers).toEqual([true, false, false]);
  type(1);
  await expect.poll(whoAnswers).toEqual([false, true, false]);
  windows[1].dispose();
  await expect.poll(() => whoAnswers().filter((answers, at) => answers && at !== 1)).toHaveLength(1);
});
