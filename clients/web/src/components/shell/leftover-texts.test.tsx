// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { Announcer } from '@/components/ui/Announcer.tsx';
import { keepLeftoverText } from '@/lib/drafts/leftover-texts.ts';
import { LeftoverTexts } from './LeftoverTexts.tsx';

// Renders the leftover texts together with the announcer and checks what reaches a screen reader
// and where the keyboard focus ends up. After each test the DOM, the clock and the local storage
// are reset.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  window.localStorage.clear();
});

it('tells a screen reader why a text lost its place, and leaves the focus there when it is closed', async () => {
  vi.useFakeTimers();
  render(
    <>
      <Announcer />
      <LeftoverTexts />
    </>,
  );
  act(() => keepLeftoverText('The page was deleted', 'We sail at noon'));
  act(() => vi.advanceTimersByTime(2000));
  expect(within(screen.getByRole('log')).getAllByText('The page was deleted')).toHaveLength(1);
  // waitFor polls by timer, which would stand still under the faked clock.
  vi.useRealTimers();
  const close = screen.getByRole('button', { name: 'common.close' });
  // Looked up before the click, because the parent has to outlast the closed region to take the
  // focus.
  const box = screen.getByRole('region').parentElement;
  close.focus();
  fireEvent.click(close);
  await waitFor(() => expect(document.activeElement).toBe(box));
});
