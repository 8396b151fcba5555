// Opens further windows, and finds out whether this one is the primary window.

import type { EndSubscription } from '@corvantile/host-contract/desktop-api.ts';

const POP_OUT_FEATURES = 'width=1000,height=720,menubar=no,toolbar=no,location=no,status=no';

/** Opens a window for one pod's terminal. */
export function openTerminalWindow(podKey: string): void {
  if (window.desktopApi) ask('terminal', 'window:openTerminal', podKey);
  else window.open(`/popout/terminal/${podKey}`, `terminal-${podKey}`, POP_OUT_FEATURES);
}

/** Opens a window for one channel. Invalid ids are ignored. */
export function openChannelWindow(channelId: number): void {
  if (!Number.isFinite(channelId) || channelId <= 0) return;
  if (window.desktopApi) ask('channel', 'window:open', 'channel', { id: String(channelId) });
  else window.open(`/popout/channel/${channelId}`, `channel-${channelId}`, POP_OUT_FEATURES);
}

function ask(what: string, channel: string, ...args: unknown[]): void {
  window.desktopApi?.invoke(channel, ...args).catch((error: unknown) => {
    console.warn(`[windowing] open ${what} failed:`, error);
  });
}

/** False when the host doesn't answer, so that no notification is shown twice. */
export async function queryIsPrimaryWindow(): Promise<boolean> {
  if (!window.desktopApi) return true;
  try {
    return Boolean(await window.desktopApi.invoke('window:isPrimary'));
  } catch (error) {
    console.warn('[windowing] queryIsPrimaryWindow failed:', error);
    return false;
  }
}

/** Calls the listener when another window has become the primary one. */
export function onPrimaryWindowChanged(listener: () => void): EndSubscription {
  return window.desktopApi?.onPrimaryChanged?.(() => listener()) ?? (() => {});
}

/** Whether a point on the screen is outside this window. Its edges count as inside. */
export function isOutsideCurrentWindow(screenX: number, screenY: number): boolean {
  const { screenX: left, screenY: top, innerWidth, innerHeight } = window;
  return screenX < left || screenX > left + innerWidth || screenY < top || screenY > top + innerHeight;
}
