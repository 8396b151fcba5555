// @vitest-environment jsdom
import { act, cleanup, render, screen, within } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { AnnouncedText, Announcer, useAnnouncedEntries } from './Announcer.tsx';

// Renders an `Announcer` beside a component that feeds it, then compares the children of the
// element with the role `log` with what should have been said. The second test runs on simulated
// time, so real timers are restored after each test.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function Conversation({ entries }: { entries: readonly string[] | undefined }) {
  // An undefined length stands for a conversation that is not loaded yet; `known` is the number of
  // entries to skip.
  useAnnouncedEntries(entries?.length, (known) => entries?.slice(known) ?? []);
  return null;
}

it('announces what is added to an open conversation, and no history', () => {
  const draw = (entries: readonly string[] | undefined) => (
    <>
      <Announcer />
      <Conversation entries={entries} />
    </>
  );
  const { rerender } = render(draw(undefined));
  const said = () => [...screen.getByRole('log').children].map(({ textContent }) => textContent);
  const history = ['old', 'older'];
  rerender(draw(history));
  expect(said()).toEqual([]);
  rerender(draw([...history, '## new']));
  rerender(draw([...history, '## new', '| **new**er |']));
  // Markdown is announced as plain text: the heading marks, the table bars and the asterisks are
  // gone.
  expect(said()).toEqual(['new', 'newer ']);
  // Fifty entries that arrive at once stay unannounced, and so does the one that comes with
  // loading the conversation again.
  const missed = [...history, 'new', 'newer', ...Array<string>(50).fill('missed')];
  rerender(draw(missed));
  rerender(draw(undefined));
  rerender(draw([...missed, 'read anew']));
  expect(said()).toEqual(['new', 'newer ']);
});

it('announces a text once that comes and goes while the user types', () => {
  vi.useFakeTimers();
  const draw = (isShown: boolean) => (
    <>
      <Announcer />
      {isShown && <AnnouncedText>Nothing found</AnnouncedText>}
    </>
  );
  const { rerender } = render(draw(true));
  for (const isShown of [false, true, false, true]) {
    act(() => vi.advanceTimersByTime(200));
    rerender(draw(isShown));
  }
  act(() => vi.advanceTimersByTime(2000));
  expect(within(screen.getByRole('log')).getAllByText('Nothing found')).toHaveLength(1);
});
