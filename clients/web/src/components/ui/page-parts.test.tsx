// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { CopyField } from './CopyField.tsx';
import { DetailLayout, DetailRailToggle } from './DetailLayout.tsx';
import { Notice } from './Notice.tsx';
import { SegmentedControl } from './SegmentedControl.tsx';

afterEach(cleanup);

test('a secret is shown only on demand, and copied whole', async () => {
  // `setup` puts a clipboard stub into jsdom; `readText` below reads back from it what the button
  // wrote.
  const user = userEvent.setup();
  render(<CopyField label="Key" value="ck_8f3a11c0" secret />);
  expect(screen.queryByText('ck_8f3a11c0')).toBeNull();
  // The copy comes before the click on `common.show`: the whole value must reach the clipboard
  // while it is still hidden on the page.
  await user.click(screen.getByRole('button', { name: /copy/ }));
  expect(await navigator.clipboard.readText()).toBe('ck_8f3a11c0');
  expect(screen.getByRole('status').textContent).toBe('common.copied');
  await user.click(screen.getByRole('button', { name: 'common.show' }));
  // `getByText` throws when nothing matches, so the call itself is the assertion.
  screen.getByText('ck_8f3a11c0');
});

function Views() {
  const [view, setView] = useState('board');
  // The disabled choice lies between the other two, so one ArrowRight from `board` has to pass
  // over `table` to reach `list`.
  const options = ['board', 'table', 'list'].map((value) => ({
    value,
    label: value,
    disabled: value === 'table',
  }));
  return <SegmentedControl label="View" value={view} onValueChange={setView} options={options} />;
}

test('the segmented control is one stop of the Tab key, and arrows choose what can be chosen', async () => {
  render(
    <>
      <Views />
      <button type="button">Next</button>
    </>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}');
  expect(screen.getByRole('radio', { name: 'list' })).toHaveProperty('checked', true);
  await userEvent.tab();
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Next' }));
});

test('the drawer of a rail takes the focus, and gives it back on Escape', async () => {
  render(
    <DetailLayout railLabel="Details" whenNarrow="drawer" rail={<button type="button">Assign</button>}>
      <DetailRailToggle label="Show details" />
    </DetailLayout>,
  );
  const toggle = screen.getByRole('button', { name: 'Show details' });
  await userEvent.click(toggle);
  // The `complementary` region is the rail itself: the focus goes to the drawer as a whole, not to
  // the button in it.
  expect(document.activeElement).toBe(screen.getByRole('complementary'));
  await userEvent.tab();
  await userEvent.keyboard('{Escape}');
  expect(toggle.getAttribute('aria-expanded')).toBe('false');
  expect(document.activeElement).toBe(toggle);
});

test('a long form scrolls to the reason of its refusal, while a page doesn’t scroll', () => {
  const shown = vi.fn();
  // jsdom has no `scrollIntoView`, so the mock supplies it for elements.
  Element.prototype.scrollIntoView = shown;
  const { rerender } = render(<Notice>Not saved</Notice>);
  expect(shown).not.toHaveBeenCalled();
  // The root changes from `Notice` to `form`, so React mounts a new `Notice` instead of updating
  // the old one. The count of one below covers both renderings.
  rerender(
    <form>
      <Notice>A name is missing</Notice>
    </form>,
  );
  expect(shown).toHaveBeenCalledOnce();
});
