// @vitest-environment jsdom
import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { guarded } from './guarded-renderer.tsx';

// React warns about `act` unless this flag is set, as this test uses React directly.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

/**
 * Builds a new object at each call, so the error boundary gets a different block with every draw.
 */
const block = (text: string): Block => ({
  id: 'b',
  workspace_id: 'w',
  type: 'sum',
  data: { text },
  meta: {},
  created_at: '',
  updated_at: '',
});

const Fragile = guarded(({ block: { data } }: { block: Block }) => {
  if (data.text === 'broken') throw new Error('no such sum');
  return <p>{String(data.text)}</p>;
});

it('limits a failure to its block, and renders the block again after a change', async () => {
  // React logs errors that a boundary catches, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const box = document.createElement('div');
  const root = createRoot(box);
  const draw = (text: string) =>
    act(async () =>
      root.render(
        <>
          <h1>Page</h1>
          <Fragile block={block(text)} />
        </>,
      ),
    );
  // The heading is a sibling of the failing block, so its text shows that the failure has not
  // spread.
  await draw('broken');
  expect(box.textContent).toMatch(/^PageThis block could not be drawn: no such sum/);
  // Nobody clicks Retry: the changed block alone must bring the content back.
  await draw('1 + 1');
  expect(box.textContent).toBe('Page1 + 1');
  await act(async () => root.unmount());
});
