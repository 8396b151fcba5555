/*
 * Runs SizeSync on fake timers against a mocked relay pool, to see which sizes reach the pod and
 * through which of the two calls. Each case starts with a pod that was already told 80 by 24, and
 * the forced call for that is wiped, so sent holds only what the case itself causes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { SIZE_SYNC_DEBOUNCE_MS, SizeSync } from './size-sync.ts';

vi.mock('@/lib/relay/relay-pool.ts', () => ({ relayPool: { forceResize: vi.fn(), sendResize: vi.fn() } }));

const sent = vi.mocked(relayPool.forceResize);
const OLD = { cols: 80, rows: 24 };
const NEW = { cols: 100, rows: 30 };
let sync: SizeSync;

beforeEach(() => {
  vi.useFakeTimers();
  sync = new SizeSync('pod');
  sync.now(OLD);
  sent.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
});

it('sends only the size that a pane has come to', () => {
  // The steps come 50 ms apart and the pause is 100 ms, so 90 and 95 are cancelled before their
  // time and only 100 gets out.
  for (const cols of [90, 95, 100]) {
    sync.soon({ cols, rows: 30 });
    vi.advanceTimersByTime(SIZE_SYNC_DEBOUNCE_MS / 2);
  }
  vi.advanceTimersByTime(SIZE_SYNC_DEBOUNCE_MS);
  expect(sent.mock.calls).toEqual([['pod', 100, 30]]);
});

it.each(['soon', 'now'] as const)('leaves the pod as it is when the pane is back at its size (%s)', (how) => {
  sync.soon(NEW);
  sync[how](OLD);
  vi.advanceTimersByTime(10 * SIZE_SYNC_DEBOUNCE_MS);
  expect(sent).not.toHaveBeenCalled();
});

it('takes the size back that another window has changed, without a forced one', () => {
  sync.now(OLD);
  expect(sent).not.toHaveBeenCalled();
  // The relay connection leaves it out for a pod that has that size.
  expect(vi.mocked(relayPool.sendResize).mock.calls).toEqual([['pod', 80, 24]]);
});
