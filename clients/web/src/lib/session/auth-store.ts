// The signed-in user, their organisations and the current one, which can be read synchronously. The session itself belongs
// to the core, which all windows share; this window has a copy.

import { ensureAccountsReady, getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import type { SessionCache } from '@corvantile/state/session/session-cache.ts';
import type { CachedOrganization, CachedUser } from '@corvantile/state/session/session-records.ts';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { resolvePersistStorage } from '@/lib/layout/persist-storage.ts';
import { resetOrgScopedServices } from '@/lib/workspace/org-scoped-resets.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { serviceAddress } from './server-url.ts';

export type { CachedOrganization, CachedUser };

/** The outcome of restoring the session at start-up. */
export type BootstrapResult =
  | { kind: 'authenticated'; user?: CachedUser; current_org?: CachedOrganization }
  | { kind: 'anonymous' }
  | { kind: 'anonymous_after_cleanup'; reason: string };

export interface AuthState {
  /** Incremented after every change of session data, so that the hooks below read it again. */
  _tick: number;
  /** False until the session has been restored at start-up. */
  _hasHydrated: boolean;
  error: string | null;

  /** Restores the stored session. Never rejects: after a failure the user is signed out. */
  bootstrap(): Promise<BootstrapResult>;
  login(email: string, password: string): Promise<void>;
  /** Never rejects: returns the failure, if there was one. */
  fetchOrganizations(): Promise<{ failure?: unknown }>;
  refreshSession(): Promise<void>;
  /** Signs in with a session from elsewhere. Never rejects: check `isAuthenticated()` before reporting success. */
  setAuth(token: string, user: CachedUser, refreshToken?: string): Promise<void>;
  setOrganizations(organizations: CachedOrganization[]): Promise<void>;
  /** Changes the current organisation, or sets none. Closes the panes and resets the former organisation's data. */
  setCurrentOrg(organization: CachedOrganization | null): Promise<void>;
  /** Signs out at the service, and clears this machine's session. Rejects only if the session could not be cleared. */
  logout(): Promise<void>;
  /** Reads the shared session after another window has changed it. */
  followSharedSession(): Promise<void>;
  isAuthenticated(): boolean;
  setHasHydrated(value: boolean): void;
  clearError(): void;
}

/** Loaded on demand: a window's first screen must not wait for the code of the messages. */
const sessionMessages = () => import('@corvantile/state/session/session-records.ts');

const NO_ORGANIZATIONS: readonly CachedOrganization[] = [];

/** Before the platform is ready, the user counts as signed out. */
function fromSession<Value>(read: (session: SessionCache) => Value, absent: Value): Value {
  try {
    return read(getAuthManager().cache);
  } catch {
    return absent;
  }
}

// All three return the same object until it changes.
export const readCurrentUser = (): CachedUser | null => fromSession((session) => session.currentUser, null);
export const readCurrentOrg = (): CachedOrganization | null =>
  fromSession((session) => session.currentOrganization, null);
export const readOrganizations = (): readonly CachedOrganization[] =>
  fromSession((session) => session.organizations, NO_ORGANIZATIONS);

/** The slug for requests about the current organisation; empty without one. */
export function currentOrgSlug(): string {
  return readCurrentOrg()?.slug ?? '';
}

const readIsAuthenticated = (): boolean => fromSession((session) => session.isAuthenticated(), false);

/** A storage key for the data of the signed-in user. It contains the service, since another one may use the same user id. */
export function currentPerson(): string {
  return `${serviceAddress('')} ${readCurrentUser()?.id ?? ''}`;
}

/** The storage key for the user and organisation to which this window's panes and read state belong. */
const OWNER_KEY = 'corvantile-workspace-holder';

export const useAuthStore = create<AuthState>()((set) => {
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  const currentOwner = () => `${currentPerson()} ${readCurrentOrg()?.slug}`;
  const remember = (owner: string) => resolvePersistStorage().setItem(OWNER_KEY, owner);

  /** Closes the panes, and resets all other data of the former user or organisation. */
  const resetWorkspace = () => {
    try {
      useWorkspaceStore.getState().clearAllPanes();
      useWorkspaceStore.persist.clearStorage();
    } catch (error) {
      logger.warn('session', `clearing the workspace failed: ${errorMessageOr(error, 'unknown')}`);
    }
    resetOrgScopedServices();
  };

  /** After signing in: keeps the panes and read state for the same user and organisation, and resets them for others. */
  const resetForNewOwner = () => {
    if (!readCurrentOrg()) return;
    const owner = resolvePersistStorage().getItem(OWNER_KEY);
    const next = currentOwner();
    // Older versions stored the value without the service.
    if (owner !== null && owner !== next && !next.endsWith(` ${owner}`)) resetWorkspace();
    remember(next);
  };

  /** Signs this machine out even if the request to sign out has failed. */
  const clearSession = async () => {
    try {
      await getAuthManager().clear_session();
      set({ error: null });
    } catch (error) {
      // The core may still have the session, but this window must not show its data any more.
      getAuthManager().cache.clear();
      set({ error: errorMessageOr(error, 'Failed to clear the session') });
      throw error;
    }
  };

  const restore = async (): Promise<BootstrapResult> => {
    try {
      await ensureAccountsReady();
      const result = parseJsonObject(await getAuthManager().bootstrap());
      return (result as BootstrapResult | undefined) ?? { kind: 'anonymous' };
    } catch (error) {
      console.warn('auth bootstrap failed:', errorMessageOr(error, 'bootstrap'));
      return { kind: 'anonymous' };
    }
  };

  return {
    _tick: 0,
    _hasHydrated: false,
    error: null,

    async bootstrap() {
      const result = await restore();
      if (result.kind === 'anonymous_after_cleanup') console.warn(`auth bootstrap cleanup: ${result.reason}`);
      resetForNewOwner();
      tick();
      return result;
    },

    async login(email, password) {
      try {
        await ensureAccountsReady();
        await getAuthManager().login(email, password);
        await getAuthManager().fetch_organizations();
      } catch (error) {
        set({ error: errorMessageOr(error, 'Login failed') });
        throw error;
      }
      resetForNewOwner();
      tick();
    },

    async fetchOrganizations() {
      try {
        await ensureAccountsReady();
        await getAuthManager().fetch_organizations();
        resetForNewOwner();
        tick();
        return {};
      } catch (failure) {
        set({ error: errorMessageOr(failure, 'Failed to fetch organizations') });
        return { failure };
      }
    },

    async refreshSession() {
      try {
        await ensureAccountsReady();
        await getAuthManager().refresh_token();
      } catch (error) {
        set({ error: errorMessageOr(error, 'Session refresh failed') });
        tick();
        throw error;
      }
      tick();
    },

    async setAuth(token, user, refreshToken) {
      let error: string | null = null;
      try {
        const { encodeApplySession } = await sessionMessages();
        await getAuthManager().apply_session(encodeApplySession(token, user, refreshToken));
      } catch (failure) {
        error = errorMessageOr(failure, 'Login failed');
        logger.warn('session', `taking over the session failed: ${error}`);
      }
      set({ error });
      tick();
    },

    async setOrganizations(organizations) {
      try {
        const { encodeSetOrganizations } = await sessionMessages();
        await getAuthManager().set_organizations(encodeSetOrganizations(organizations));
      } catch (error) {
        logger.warn('session', `storing the organisations failed: ${errorMessageOr(error, 'unknown')}`);
      }
      tick();
    },

    async setCurrentOrg(organization) {
      try {
        // First, so that the core is told as soon as the window shows the new organisation. Otherwise a reply of the core
        // that comes in between would bring the former one back.
        const { encodeSetCurrentOrg } = await sessionMessages();
        const session = getAuthManager();
        const previousSlug = readCurrentOrg()?.slug;
        session.cache.setCurrentOrganization(organization);
        // Before anything is fetched for the new organisation, which would be cleared as well.
        if (previousSlug !== readCurrentOrg()?.slug) resetWorkspace();
        remember(currentOwner());
        await session.set_current_org(encodeSetCurrentOrg(organization));
      } catch (error) {
        logger.warn(
          'session',
          `storing the current organisation failed: ${errorMessageOr(error, 'unknown')}`,
        );
      }
      tick();
    },

    async logout() {
      try {
        await getAuthManager().logout();
        set({ error: null });
      } catch (failure) {
        logger.warn('session', `signing out failed: ${errorMessageOr(failure, 'unknown')}`);
        await clearSession();
      } finally {
        tick();
      }
    },

    async followSharedSession() {
      await restore();
      resetForNewOwner();
      tick();
    },

    isAuthenticated: readIsAuthenticated,
    setHasHydrated: (value) => set({ _hasHydrated: value }),
    clearError: () => set({ error: null }),
  };
});

export function useCurrentUser(): CachedUser | null {
  return useAuthStore(readCurrentUser);
}

export function useCurrentOrg(): CachedOrganization | null {
  return useAuthStore(readCurrentOrg);
}

export function useAuthOrganizations(): readonly CachedOrganization[] {
  return useAuthStore(readOrganizations);
}

export function useIsAuthenticated(): boolean {
  return useAuthStore(readIsAuthenticated);
}
