// All windows share one session in the core. When one window signs in or out or changes the organisation, the others
// are told on "session:changed" and read it again; when the service has ended the session, all are.

import type { CallWatcher } from './core-channels.ts';
import type { WindowRegistry } from './window-registry.ts';

const SESSION_METHODS = new Set([
  'authApplySessionProto',
  'authClearSession',
  // After a sign-in, the first organisation becomes current with it.
  'authFetchOrganizations',
  'authFetchOrganizationsProto',
  'authLogin',
  'authLoginProto',
  'authLogout',
  'authSetCurrentOrgProto',
  'authSetOrganizationsProto',
  'authSwitchOrg',
]);

export interface SessionReads {
  authGetCurrentUserJson(): string;
  authGetCurrentOrgJson(): string;
  authGetOrganizationsJson(): string;
  authOnEnded(callback: () => void): void;
}

/**
 * Gives the watcher of core calls. It is called before a call, and the function that it returns after it. It compares
 * what the session holds instead of trusting the method's name: a window that follows by writing the same values again
 * notifies no other, so windows can't answer each other for ever.
 */
export function announceSessionChanges(core: SessionReads, registry: WindowRegistry): CallWatcher {
  const read = () =>
    [core.authGetCurrentUserJson(), core.authGetCurrentOrgJson(), core.authGetOrganizationsJson()].join('\n');
  core.authOnEnded(() => void registry.broadcast('session:changed'));
  return (method, caller) => {
    if (!SESSION_METHODS.has(method)) return undefined;
    const before = read();
    return () => {
      if (read() === before) return;
      for (const window of registry.all()) if (window.id !== caller.id) window.send('session:changed');
    };
  };
}
