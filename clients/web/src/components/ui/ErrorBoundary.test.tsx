// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { TextBoundary } from './ErrorBoundary.tsx';

afterEach(cleanup);

/**
 * Read at each render of `Fragile`, so the test decides whether a retry succeeds.
 */
let isBroken = true;
function Fragile() {
  if (isBroken) throw new RangeError('Maximum call stack size exceeded');
  return <b>drawn</b>;
}

it('shows the plain text of what cannot be rendered, until it can', () => {
  // React reports caught rendering errors through `console.error`, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { container } = render(
    <>
      <h1>Message</h1>
      <TextBoundary of="a" text="**drawn**">
        <Fragile />
      </TextBoundary>
    </>,
  );
  // Open at the end, because the note and the retry button follow the text.
  expect(container.textContent).toMatch(/^Message\*\*drawn\*\*/);
  // `Fragile` still throws, so the boundary has to catch a second time.
  fireEvent.click(screen.getByRole('button'));
  expect(container.textContent).toMatch(/^Message\*\*drawn\*\*/);
  isBroken = false;
  fireEvent.click(screen.getByRole('button'));
  expect(container.textContent).toBe('Messagedrawn');
});
