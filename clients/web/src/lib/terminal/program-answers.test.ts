// @vitest-environment jsdom
import { afterEach, expect, it } from 'vitest';
import { ProgramAnswers } from './program-answers.ts';

const windows = [new DisposableStack(), new DisposableStack()] as const;
afterEach(() => {
  for (const window of windows) window.dispose();
});

it('a program gets its answer from the one terminal of its pod in which somebody typed last', async () => {
  const terminals = windows.map((ends) => new ProgramAnswers('pod', ends));
  const type = (at: number) => terminals[at]?.isWanted();
  const whoAnswers = () =>
    terminals.map((terminal) => {
      let answers = false;
      terminal.reading(() => {
        answers = terminal.isWanted();
      })(new Uint8Array());
      return answers;
    });
  type(1);
  await expect.poll(whoAnswers).toEqual([false, true]);
  type(0);
  await expect.poll(whoAnswers).toEqual([true, false]);
  windows[0].dispose();
  await expect.poll(whoAnswers).toEqual([true, true]);
});
