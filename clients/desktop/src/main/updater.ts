// Keeps the application up to date and the primary window informed about it.

import { logEvent } from '@corvantile/core/core-log.ts';
import {
  INITIAL_UPDATER_SNAPSHOT,
  type UpdaterSnapshot,
} from '@corvantile/host-contract/updater-snapshot.ts';
import type { AppWindow, DesktopApp } from '@corvantile/shell/desktop-app.ts';
import type { UpdateEvent } from '@corvantile/shell/update-service.ts';
import { failureText } from './failure-text.ts';

const MINUTE = 60_000;
/**
 * 247 minutes, counted from the setup and not from the latest check.
 */
const CHECK_INTERVAL_MS = 4 * 60 * MINUTE + 7 * MINUTE;
/** A user who comes back often does not start a check each time. */
const FOCUS_THROTTLE_MS = 30 * MINUTE;

/** The next snapshot; the same object when nothing changes. A downloaded update stays "ready" until a newer one is. */
export function reduceUpdater(previous: UpdaterSnapshot, event: UpdateEvent): UpdaterSnapshot {
  // Comes before the switch so that a later check, its failure or its progress can't hide an
  // update that is waiting to be installed.
  if (previous.state === 'ready' && event.type !== 'downloaded') return previous;
  switch (event.type) {
    case 'checking':
      return { ...previous, state: 'checking', percent: 0, error: null };
    case 'available':
      return { ...previous, state: 'downloading', availableVersion: event.version, percent: 0 };
    case 'progress':
      return { ...previous, state: 'downloading', percent: event.percent };
    case 'downloaded':
      return { ...previous, state: 'ready', availableVersion: event.version };
    case 'not-available':
      // Returning the same object while idle lets the caller skip a push that would tell the
      // window nothing.
      return previous.state === 'idle' ? previous : { ...previous, state: 'idle' };
    case 'error':
      return { ...previous, state: 'error', error: event.message };
  }
}

/**
 * Registers the channels, then subscribes to update events, and starts the first check last, so
 * that its events already find a listener.
 */
export function setupAutoUpdater(
  app: Pick<DesktopApp, 'handle' | 'on' | 'version' | 'isPackaged' | 'updates'>,
  getMainWindow: () => AppWindow | undefined,
): void {
  let snapshot: UpdaterSnapshot = INITIAL_UPDATER_SNAPSHOT;
  let lastCheckAt = 0;

  app.handle('updater:getVersion', () => app.version);
  app.handle('updater:getState', () => snapshot);
  // The two action channels still exist in an unpackaged build, so a window's request gets an
  // answer. Nothing after this block runs there: no subscription, no timer, no check.
  if (!app.isPackaged) {
    app.handle('updater:check', () => {});
    app.handle('updater:quitAndInstall', () => {});
    return;
  }

  function apply(event: UpdateEvent): void {
    const next = reduceUpdater(snapshot, event);
    // Relies on the reducer returning the very same object for "no change"; a copy with equal
    // fields would be pushed.
    if (next === snapshot) return;
    snapshot = next;
    // Looks up the window for each push, as another may have become primary. With none open, the
    // snapshot is still kept for "updater:getState".
    getMainWindow()?.send('updater:snapshot', snapshot);
  }

  app.updates.onEvent((event) => {
    if (event.type === 'available') logEvent('info', 'updater', `available ${event.version}`);
    if (event.type === 'downloaded') logEvent('info', 'updater', `downloaded ${event.version}`);
    if (event.type === 'error') logEvent('warn', 'updater', `error: ${event.message}`);
    apply(event.type === 'progress' ? { ...event, percent: Math.round(event.percent) } : event);
  });

  function check(reason: 'boot' | 'interval' | 're-arm' | 'manual'): void {
    // Set before the outcome is known, so a failed check also delays the next one on return.
    // Manual and interval checks count as well.
    lastCheckAt = Date.now();
    logEvent('info', 'updater', `checking (${reason})`);
    // Nobody awaits the check, so a rejection has to be caught here. It goes through the reducer
    // like any error event and therefore doesn't disturb a ready update.
    app.updates.check().catch((failure) => {
      logEvent('warn', 'updater', `checkForUpdates failed: ${failureText(failure)}`);
      apply({ type: 'error', message: failureText(failure) });
    });
  }

  function checkOnReturn(): void {
    if (Date.now() - lastCheckAt >= FOCUS_THROTTLE_MS) check('re-arm');
  }

  app.handle('updater:check', () => check('manual'));
  app.handle('updater:quitAndInstall', () => {
    logEvent('info', 'updater', 'quitAndInstall');
    app.updates.quitAndInstall();
  });
  // Without unref, this timer alone would keep the process running.
  setInterval(() => check('interval'), CHECK_INTERVAL_MS).unref();
  app.on('resume', checkOnReturn);
  app.on('window-focus', checkOnReturn);
  check('boot');
}
