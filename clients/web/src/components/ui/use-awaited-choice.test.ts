// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useAwaitedChoice } from './use-awaited-choice.ts';

it('shows the last choice at once, saves one after another, and then shows the saved value', async () => {
  const answers: (() => void)[] = [];
  const sent: boolean[] = [];
  const save = (isEnabled: boolean) => {
    sent.push(isEnabled);
    return new Promise<void>((resolve) => answers.push(resolve));
  };
  const { result, rerender } = renderHook(({ saved }) => useAwaitedChoice(saved, save), {
    initialProps: { saved: true },
  });
  // `void` drops the promise of `choose`, which settles only once the test answers the request.
  // Awaiting it here would hang.
  await act(async () => void result.current.choose(false));
  await act(async () => void result.current.choose(true));
  expect([result.current.value, ...sent]).toEqual([true, false]);

  // The saved value now differs from the pending choice, so the `true` expected next can only come
  // from that choice.
  rerender({ saved: false });
  await act(async () => answers[0]?.());
  expect([result.current.value, ...sent]).toEqual([true, false, true]);

  // `saved` is still false, so the value goes from true to false once no choice is pending.
  await act(async () => answers[1]?.());
  expect(result.current).toMatchObject({ value: false, isAwaited: false });
});
