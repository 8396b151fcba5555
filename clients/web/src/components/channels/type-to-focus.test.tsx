// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { focusOnTyping } from './type-to-focus.ts';

// Fires one key press per row at an element that passes its keys to `focusOnTyping`, and counts
// the calls of `focusField`. The platform put on `window.desktopApi` is deleted after each case,
// so no later case inherits it.
afterEach(() => void delete window.desktopApi);

it.each([
  ['a letter', { key: 'a' }, true],
  ['an accent for the next letter', { key: 'Dead' }, true],
  ['a paste', { key: 'v', ctrlKey: true }, true],
  ['a character of the right Alt key', { key: '@', ctrlKey: true, altKey: true }, true],
  ['a character of the Option key', { key: '@', altKey: true }, true, 'darwin'],
  ['a copy', { key: 'c', ctrlKey: true }, false],
  ['Space, which scrolls', { key: ' ' }, false],
])('%s goes to the message field or not', (_key, press, moves, platform = 'linux') => {
  // Only the Option key row names its own platform, the others run as 'linux'.
  Object.assign(window, { desktopApi: { platform } });
  const focusField = vi.fn();
  // biome-ignore lint/a11y/noStaticElementInteractions: stands for the element around a channel
  const { unmount } = render(<div onKeyDown={(event) => focusOnTyping(event, focusField)}>a message</div>);
  // The press hits the element itself, which still counts as inside, since `contains` is true for
  // the node it is called on.
  fireEvent.keyDown(screen.getByText('a message'), press);
  expect(focusField).toHaveBeenCalledTimes(moves ? 1 : 0);
  unmount();
});
