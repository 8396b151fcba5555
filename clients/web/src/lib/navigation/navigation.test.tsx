// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { HashRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { useRedirectFromHere, useRouter } from './navigation.ts';
import { useBreakpoint } from './use-breakpoint.ts';

/**
 * The address is set before rendering, so that the router starts on it.
 */
function renderRouter(start: string) {
  window.location.hash = start;
  return renderHook(() => useRouter(), { wrapper: HashRouter });
}

test('a query alone keeps the path and replaces the query, and the address shows it at once', async () => {
  const { result } = renderRouter('/acme/blocks?ws=1');
  // Kept from the first render and used for both navigations: the router object must stay the same
  // while the address changes, and still act on the current path.
  const before = result.current;
  await act(async () => {
    before.replace('?page=abc');
    // Checked inside `act`, right after the call, so the address can't depend on a later render.
    expect(window.location.hash).toBe('#/acme/blocks?page=abc');
  });
  await act(async () => before.push('?'));
  expect(window.location.hash).toBe('#/acme/blocks');
  expect(result.current).toBe(before);
});

test('a redirect is dropped when the user has left the address', async () => {
  window.location.hash = '/acme/infra?tab=runners';
  const { result } = renderHook(() => useRedirectFromHere(), { wrapper: HashRouter });
  const late = result.current;
  await act(async () => late('/acme/infra?tab=runners&id=1'));
  expect(window.location.hash).toBe('#/acme/infra?tab=runners&id=1');
  // `late` belongs to the address without an id. The first call still found that address and moved
  // on to id=1, so this second one no longer matches and must change nothing.
  await act(async () => late('/acme/infra?tab=runners&id=2'));
  expect(window.location.hash).toBe('#/acme/infra?tab=runners&id=1');
});

// The widths lie on both sides of each limit: 768 is already a tablet, and 1024 already a desktop.
test.each([
  [767, 'mobile'],
  [768, 'tablet'],
  [1023, 'tablet'],
  [1024, 'desktop'],
])('a window %i pixels wide is %s', (width, breakpoint) => {
  const { result } = renderHook(() => useBreakpoint());
  // The width changes only after the hook has rendered, so it takes the event below to make the
  // hook read it again.
  vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(width);
  act(() => void window.dispatchEvent(new Event('orientationchange')));
  expect(result.current.breakpoint).toBe(breakpoint);
});
