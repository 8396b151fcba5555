// The allowlisted methods of the native core as request channels, each named like its method.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { AppWindow } from '@corvantile/shell/desktop-app.ts';
import type { ChannelGroup } from './channel-group.ts';
import { failureText } from './failure-text.ts';
import { IPC_ALLOWLIST, IPC_ALLOWLIST_SET } from './ipc-allowlist.ts';

/**
 * Called before a window's call begins. A function that it returns is called when the call has ended, with success or
 * failure.
 */
export type CallWatcher = (
  method: string,
  caller: AppWindow,
  args: readonly unknown[],
) => (() => void) | undefined;

const REMEDY = 'regenerate the allowlist in clients/desktop/src/main/ipc-allowlist.ts.';

type CoreMethod = (...args: unknown[]) => unknown;

/**
 * Offers the listed methods of a core instance to the windows and says in the log where list and core have drifted
 * apart.
 */
export function bindAppStateHandlers(
  appState: object,
  channels: ChannelGroup,
  watchers: readonly CallWatcher[] = [],
): void {
  const methods = methodsOfClass(appState);
  const missing = IPC_ALLOWLIST.filter((name) => !methods.has(name)).length;
  if (missing > 0) {
    logEvent('warn', 'ipc', `allowlist drift: ${missing} listed but missing from binary`);
    console.warn(`[desktop] ${missing} allowlisted methods are missing from the core: ${REMEDY}`);
  }
  const denied = [...methods.keys()].filter((name) => !IPC_ALLOWLIST_SET.has(name)).length;
  if (denied > 0) {
    logEvent('warn', 'ipc', `allowlist drift: ${denied} methods denied (not in allowlist)`);
    console.warn(`[desktop] ${denied} methods of the core are denied to windows: ${REMEDY}`);
  }

  let registered = 0;
  for (const name of IPC_ALLOWLIST) {
    const method = methods.get(name);
    if (!method) continue;
    channels.handle(name, async (caller, ...args) => {
      const ended = watchers.map((watch) => watch(name, caller, args));
      try {
        return await method.apply(appState, args);
      } catch (failure) {
        const message = failureText(failure);
        logEvent('warn', 'ipc', `${name} failed: ${message}`);
        throw failure instanceof Error ? failure : new Error(message);
      } finally {
        for (const tell of ended) tell?.();
      }
    });
    registered++;
  }
  logEvent(
    'info',
    'ipc',
    `registered ${registered} handlers (allowlist ${IPC_ALLOWLIST.length}, methods ${methods.size})`,
  );
  console.log(
    `[desktop] Registered ${registered} IPC handlers (allowlist: ${IPC_ALLOWLIST.length}, AppState methods: ${methods.size})`,
  );
}

/** The methods that the instance's own class defines; what it inherits is the host's alone. */
function methodsOfClass(instance: object): Map<string, CoreMethod> {
  const methods = new Map<string, CoreMethod>();
  const definitions = Object.getOwnPropertyDescriptors(Object.getPrototypeOf(instance));
  for (const [name, { value }] of Object.entries(definitions)) {
    if (name !== 'constructor' && typeof value === 'function') methods.set(name, value);
  }
  return methods;
}
