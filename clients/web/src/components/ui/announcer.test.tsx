// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { Announcer, useAnnouncedEntries } from './Announcer.tsx';

afterEach(cleanup);

function Conversation({ entries }: { entries: readonly string[] | undefined }) {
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
  expect(said()).toEqual(['new', 'newer ']);
  const missed = [...history, 'new', 'newer', ...Array<string>(50).fill('missed')];
  rerender(draw(missed));
  rerender(draw(undefined));
  rerender(draw([...missed, 'read anew']));
  expect(said()).toEqual(['new', 'newer ']);
});
