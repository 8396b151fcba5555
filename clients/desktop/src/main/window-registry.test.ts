import { describe, expect, test } from 'vitest';
import { StandInWindow } from '../stand-ins/stand-in-app.ts';
import { WindowRegistry } from './window-registry.ts';

/** Registers windows by kind; ids count from 1. */
function registryWith(...kinds: ('primary' | 'secondary' | 'terminal' | 'channel')[]) {
  const registry = new WindowRegistry();
  let changes = 0;
  // Set before the first window is registered, so the first election is counted too.
  registry.setPrimaryChangeListener(() => changes++);
  const windows = kinds.map((kind, index) => {
    const window = new StandInWindow(index + 1);
    window.on('closed', () => registry.unregister(window.id));
    registry.register(window, kind);
    return window;
  });
  // The count is given as a function, since a plain number would stay at its value from the setup.
  return { registry, windows, changes: () => changes };
}

describe('the primary window', () => {
  // Window 2 is older than window 3 but is a terminal, which can't be primary, so it is passed
  // over. Window 4 has to wait although its kind is "primary".
  test('is followed by the oldest window that may be primary, told once', () => {
    const { registry, windows, changes } = registryWith('primary', 'terminal', 'secondary', 'primary');
    expect([registry.getPrimary()?.id, changes()]).toEqual([1, 1]);
    windows[0]!.close();
    expect([registry.getPrimary()?.id, changes()]).toEqual([3, 2]);
    expect(registry.isPrimary(3)).toBe(true);
  });

  // The secondary window was registered first and so was elected. The later one of kind "primary"
  // doesn't displace it, and closing the others causes no second call.
  test('keeps its place when others come or go', () => {
    const { registry, windows, changes } = registryWith('secondary', 'primary', 'channel');
    windows[1]!.close();
    windows[2]!.close();
    expect([registry.getPrimary()?.id, changes()]).toEqual([1, 1]);
  });

  // Registering the terminal elects nobody and tells nobody; the first call comes with window 2.
  // Losing the primary without a successor counts as a change too.
  test('is none when only pop-outs are left', () => {
    const { registry, windows, changes } = registryWith('terminal', 'primary');
    expect([registry.getPrimary()?.id, changes()]).toEqual([2, 1]);
    windows[1]!.close();
    expect([registry.getPrimary(), registry.hasWindows(), changes()]).toEqual([undefined, true, 2]);
  });

  // The registry still holds the entry and its id here; the closed flag alone must hide the window
  // and keep messages from it.
  test('is none between its end and the moment in which the registry hears of it', () => {
    const { registry, windows } = registryWith('primary');
    windows[0]!.isClosed = true;
    expect([registry.getPrimary(), registry.has(1), registry.hasWindows()]).toEqual([
      undefined,
      false,
      false,
    ]);
    registry.sendTo(1, 'anything');
    expect(windows[0]!.pushes).toEqual([]);
  });
});

// With the same address the terminal is left alone, shown as undefined because it got no call,
// while the channel window reloads. With another address both pop-outs close.
test.each([
  { urlChanged: true, expected: ['reload', 'reload', 'close', 'close'] },
  { urlChanged: false, expected: ['reload', 'reload', undefined, 'reload'] },
])('a saved server configuration (address changed: $urlChanged) moves windows by kind', (row) => {
  const { registry, windows } = registryWith('primary', 'secondary', 'terminal', 'channel');
  registry.applyConfigChange(row.urlChanged);
  expect(windows.map((window) => window.calls[0])).toEqual(row.expected);
});
