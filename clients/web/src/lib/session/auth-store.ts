// Who is signed in, which organisations they belong to and which one is current: readable at any moment without
// waiting. The session itself lives in the core, which all windows share; this window keeps a readable copy.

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

/** How the start-up restore of the session ended. */
export type BootstrapResult =
  | { kind: 'authenticated'; user?: CachedUser; current_org?: CachedOrganization }
  | { kind: 'anonymous' }
  | { kind: 'anonymous_after_cleanup'; reason: string };

export interface AuthState {
  /** Moves after every change of session data; the hooks below read again then. */
  _tick: number;
  /** False until the session was restored at start-up. */
  _hasHydrated: boolean;
  error: string | null;

  /** Restores the stored session. Never fails: a failure counts as signed out. */
  bootstrap(): Promise<BootstrapResult>;
  login(email: string, password: string): Promise<void>;
  /** Never rejects; gives the failure, if there was one. */
  fetchOrganizations(): Promise<{ failure?: unknown }>;
  refreshSession(): Promise<void>;
  /** Takes over a session obtained elsewhere. Never rejects: check `isAuthenticated()` before reporting success. */
  setAuth(token: string, user: CachedUser, refreshToken?: string): Promise<void>;
  setOrganizations(organizations: CachedOrganization[]): Promise<void>;
  /** Switches the organisation; another one than before closes the panes and resets what belonged to it. Null: none is. */
  setCurrentOrg(organization: CachedOrganization | null): Promise<void>;
  /** Signs out at the service, then clears this machine's session. Rejects only when that clearing failed. */
  logout(): Promise<void>;
  /** Takes over what another window did to the shared session. */
  followSharedSession(): Promise<void>;
  isAuthenticated(): boolean;
  setHasHydrated(value: boolean): void;
  clearError(): void;
}

/** Comes when it is first needed: a window's first screen must not wait for the code of the messages. */
const sessionMessages = () => import('@corvantile/state/session/session-records.ts');

const NO_ORGANIZATIONS: readonly CachedOrganization[] = [];

/** Before the platform is ready nobody is signed in. */
function fromSession<Value>(read: (session: SessionCache) => Value, absent: Value): Value {
  try {
    return read(getAuthManager().cache);
  } catch {
    return absent;
  }
}

// All three give the same record until it changes.
export const readCurrentUser = (): CachedUser | null => fromSession((session) => session.currentUser, null);
export const readCurrentOrg = (): CachedOrganization | null =>
  fromSession((session) => session.currentOrganization, null);
export const readOrganizations = (): readonly CachedOrganization[] =>
  fromSession((session) => session.organizations, NO_ORGANIZATIONS);

/** The slug that every organisation-scoped request carries; empty when no organisation is current. */
export function currentOrgSlug(): string {
  return readCurrentOrg()?.slug ?? '';
}

const readIsAuthenticated = (): boolean => fromSession((session) => session.isAuthenticated(), false);

/** What this machine keeps for whoever is signed in goes by this name: another service gives the same id to others. */
export function currentPerson(): string {
  return `${serviceAddress('')} ${readCurrentUser()?.id ?? ''}`;
}

/** Whose panes and read state this window keeps, over a restart as well: a person in an organisation. */
const HOLDER = 'corvantile-workspace-holder';

export const useAuthStore = create<AuthState>()((set) => {
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  const currentHolder = () => `${currentPerson()} ${readCurrentOrg()?.slug}`;
  const remember = (holder: string) => resolvePersistStorage().setItem(HOLDER, holder);

  /** Closes the panes and resets what else belonged to the former holder. */
  const startClean = () => {
    try {
      useWorkspaceStore.getState().clearAllPanes();
      useWorkspaceStore.persist.clearStorage();
    } catch (error) {
      logger.warn('session', `clearing the workspace failed: ${errorMessageOr(error, 'unknown')}`);
    }
    resetOrgScopedServices();
  };

  /** While signed out everything stays for who comes next: the same person finds it as it was, another one clean. */
  const settleIn = () => {
    if (!readCurrentOrg()) return;
    const holder = resolvePersistStorage().getItem(HOLDER);
    const next = currentHolder();
    // Older versions did not name the service.
    if (holder !== null && holder !== next && !next.endsWith(` ${holder}`)) startClean();
    remember(next);
  };

  /** This machine must not stay signed in, whatever became of the sign-out. */
  const clearSession = async () => {
    try {
      await getAuthManager().clear_session();
      set({ error: null });
    } catch (error) {
      // The core may still hold the session; this window must not go on showing it.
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
      settleIn();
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
      settleIn();
      tick();
    },

    async fetchOrganizations() {
      try {
        await ensureAccountsReady();
        await getAuthManager().fetch_organizations();
        settleIn();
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
      const previousSlug = readCurrentOrg()?.slug;
      try {
        const session = getAuthManager();
        session.cache.setCurrentOrganization(organization);
        // At once: what is fetched for the new organisation must not be cleared away with the former one's.
        if (previousSlug !== readCurrentOrg()?.slug) startClean();
        remember(currentHolder());
        const { encodeSetCurrentOrg } = await sessionMessages();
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
      settleIn();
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
