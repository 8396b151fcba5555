/*
 * Checks the pure helpers behind the terminal panes with tables of inputs and expected results.
 * The tables cover how a drag moves between three terminals, what a key sends under modifiers, how
 * a relay's state splits into two segments and one badge, how a pod's state is read, and how
 * seconds are written. No component is rendered and the cases share no state, so their order does
 * not matter.
 */
import { describe, expect, it } from 'vitest';
import { formatElapsed } from './elapsed-time.ts';
import { deriveSegments, relayRunnerTooltipKey, worstStatus } from './relay-segments.ts';
import { type DragMovement, swipeStep } from './swipe.ts';
import { KEYS, withModifiers } from './terminal-keys.ts';
import { podStatusOf } from './use-pod-status.ts';

describe('swiping between three terminals', () => {
  // By default a slow drag that has just ended. The direction follows the sign of `x`, so a flick
  // back has to override it.
  const drag = (x: number, rest: Partial<DragMovement> = {}): DragMovement => ({
    movement: [x, 0],
    direction: Math.sign(x),
    velocity: 0.1,
    last: true,
    ...rest,
  });
  // At velocity 0.1, 60 pixels change the terminal and 30 do not; at 0.8, 30 are enough. The
  // result stays within 0 to 2. In the last row the finger is still 30 pixels to the right, but
  // its final direction of -1 decides, so 1 becomes 2.
  it.each([
    ['far to the left', 1, drag(-60), 2],
    ['far to the left at the end', 2, drag(-60), 2],
    ['far to the right at the start', 0, drag(60), 0],
    ['not far enough', 1, drag(-30), 1],
    ['a short flick', 1, drag(-30, { velocity: 0.8 }), 2],
    ['a flick back at the end of a drag', 1, drag(30, { velocity: 0.8, direction: -1 }), 2],
  ])('%s', (_name, index, movement, result) => {
    expect(swipeStep(movement, index, 3)).toEqual({ kind: 'settle', index: result });
  });
  it('follows the finger up to a limit, and gives up when it goes up or down', () => {
    expect(swipeStep(drag(-150, { last: false }), 1, 3)).toEqual({ kind: 'shift', pixels: -100 });
    // 25 pixels down outweigh 20 sideways, which leaves the gesture to vertical scrolling.
    expect(swipeStep(drag(0, { last: false, movement: [20, 25] }), 1, 3)).toEqual({ kind: 'cancel' });
  });
});

// Ctrl turns "a" (0x61) into 0x01 but leaves Tab and "~" alone. Alt puts an escape before a
// character, while the up key keeps its plain sequence even with both.
it.each([
  [KEYS.TAB, { ctrl: true, alt: false }, '\t'],
  ['~', { ctrl: true, alt: false }, '~'],
  ['a', { ctrl: true, alt: false }, '\x01'],
  ['~', { ctrl: false, alt: true }, '\x1b~'],
  ['|', { ctrl: true, alt: true }, '\x1b|'],
  [KEYS.UP, { ctrl: true, alt: true }, '\x1b[A'],
])('the key %j with %j sends %j', (key, modifiers, sent) => {
  expect(withModifiers(key, modifiers)).toBe(sent);
});

// The runner's segment is judged only while the relay is connected; otherwise it is "unknown",
// which never outranks the other segment in the badge.
it.each([
  ['connected', false, 'ok', 'ok', 'ok', 'connected'],
  ['connected', true, 'ok', 'warning', 'warning', 'disconnected'],
  ['connecting', false, 'connecting', 'unknown', 'connecting', 'unknown'],
  ['error', true, 'warning', 'unknown', 'warning', 'unknown'],
] as const)(
  'a relay that is %s (runner away: %s) shows %s, %s; the badge %s',
  (status, away, web, runner, badge, key) => {
    expect(deriveSegments(status, away)).toEqual({ webRelay: web, relayRunner: runner });
    expect(worstStatus(web, runner)).toBe(badge);
    expect(relayRunnerTooltipKey(status, away)).toBe(key);
  },
);

// Once the pod is there, its own status decides: a load error is dropped, "error" yields a message
// of its own, and "orphaned" yields none.
it('reads the state of a pod, and a failed load only while the pod is unknown', () => {
  const pod = { pod_key: 'p', status: 'running' };
  expect(podStatusOf(undefined, null)).toEqual({ podStatus: 'unknown', isPodReady: false, podError: null });
  expect(podStatusOf(undefined, 'Pod not found')).toMatchObject({
    podStatus: 'error',
    podError: 'Pod not found',
  });
  expect(podStatusOf(pod as never, 'Failed to load pod')).toMatchObject({ isPodReady: true, podError: null });
  expect(podStatusOf({ ...pod, status: 'error' } as never, null).podError).toBe('Pod error');
  expect(podStatusOf({ ...pod, status: 'orphaned' } as never, null).podError).toBeNull();
});

// From a minute on, the seconds are padded to two digits: 125 is 2 × 60 + 5, hence "2m 05s".
it.each([
  [59, '59s'],
  [60, '1m 00s'],
  [125, '2m 05s'],
])('%i seconds read %s', (seconds, text) => {
  expect(formatElapsed(seconds)).toBe(text);
});
