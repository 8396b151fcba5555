// Who is signed in, which organisations they belong to and which one is current: readable at any moment without
// waiting. The session itself lives in the core, which all windows share; this window keeps a readable copy.

import { ensurePlatformReady, getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import {
  type CachedOrganization,
  type CachedUser,
  encodeApplySession,
  encodeSetCurrentOrg,
  encodeSetOrganizations,
} from '@corvantile/state/session/session-records.ts';
import { useMemo } from 'react';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { resetOrgScopedServices } from '@/lib/workspace/org-scoped-resets.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { within } from './time-limit.ts';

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
  fetchOrganizations(): Promise<void>;
  refreshSession(): Promise<void>;
  /** Takes over a session obtained elsewhere. Never rejects: check `isAuthenticated()` before reporting success. */
  setAuth(token: string, user: CachedUser, refreshToken?: string): Promise<void>;
  setOrganizations(organizations: CachedOrganization[]): Promise<void>;
  /** Switches the organisation; another one than before closes the panes and resets what belonged to it. */
  setCurrentOrg(organization: CachedOrganization): Promise<void>;
  /** Signs out at the service, then clears this machine's session. Rejects only when that clearing failed. */
  logout(): Promise<void>;
  /** Takes over what another window did to the shared session. */
  followSharedSession(): Promise<void>;
  isAuthenticated(): boolean;
  setHasHydrated(value: boolean): void;
  clearError(): void;
}

/** How long a sign-out waits for the service before it goes on with this machine alone. */
const SIGN_OUT_LIMIT_MS = 3000;

export function parseJson<T>(value: unknown): T | null {
  if (value === null || value === undefined || value === '') return null;
  if (typeof value !== 'string') return value as T;
  try {
    return JSON.parse(value) as T;
  } catch {
    return null;
  }
}

/** Reads a JSON text of the auth manager and gives the same record for as long as the text is the same. */
function recordReader<T>(readText: () => unknown, absent: T): () => T {
  let lastText: unknown;
  let last = absent;
  return () => {
    let text: unknown;
    try {
      text = readText();
    } catch {
      return absent; // Before the platform is ready nobody is signed in.
    }
    if (text !== lastText) {
      lastText = text;
      last = parseJson<T>(text) ?? absent;
    }
    return last;
  };
}

const NO_ORGANIZATIONS: CachedOrganization[] = [];

export const readCurrentUser = recordReader<CachedUser | null>(
  () => getAuthManager().get_current_user_json(),
  null,
);
export const readCurrentOrg = recordReader<CachedOrganization | null>(
  () => getAuthManager().get_current_org_json(),
  null,
);
export const readOrganizations = recordReader<CachedOrganization[]>(
  () => getAuthManager().get_organizations_json(),
  NO_ORGANIZATIONS,
);

/** The slug that every organisation-scoped request carries; empty when no organisation is current. */
export function currentOrgSlug(): string {
  return readCurrentOrg()?.slug ?? '';
}

function readIsAuthenticated(): boolean {
  try {
    return getAuthManager().is_authenticated();
  } catch {
    return false;
  }
}

export const useAuthStore = create<AuthState>()((set) => {
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  /** Closes and resets what belonged to the organisation that was current before. */
  const leaveOrganization = (previousSlug: string | undefined) => {
    if (previousSlug === readCurrentOrg()?.slug) return;
    try {
      useWorkspaceStore.getState().clearAllPanes();
      useWorkspaceStore.persist.clearStorage();
    } catch (error) {
      logger.warn('session', `clearing the workspace failed: ${errorMessageOr(error, 'unknown')}`);
    }
    resetOrgScopedServices();
  };

  const restore = async (): Promise<BootstrapResult> => {
    try {
      await ensurePlatformReady();
      return parseJson<BootstrapResult>(await getAuthManager().bootstrap()) ?? { kind: 'anonymous' };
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
      tick();
      return result;
    },

    async login(email, password) {
      try {
        await ensurePlatformReady();
        await getAuthManager().login(email, password);
        await getAuthManager().fetch_organizations();
      } catch (error) {
        set({ error: errorMessageOr(error, 'Login failed') });
        throw error;
      }
      tick();
    },

    async fetchOrganizations() {
      try {
        await ensurePlatformReady();
        await getAuthManager().fetch_organizations();
        tick();
      } catch (error) {
        set({ error: errorMessageOr(error, 'Failed to fetch organizations') });
      }
    },

    async refreshSession() {
      try {
        await ensurePlatformReady();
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
        await getAuthManager().set_organizations(encodeSetOrganizations(organizations));
      } catch (error) {
        logger.warn('session', `storing the organisations failed: ${errorMessageOr(error, 'unknown')}`);
      }
      tick();
    },

    async setCurrentOrg(organization) {
      const previousSlug = readCurrentOrg()?.slug;
      try {
        await getAuthManager().set_current_org(encodeSetCurrentOrg(organization));
      } catch (error) {
        logger.warn(
          'session',
          `storing the current organisation failed: ${errorMessageOr(error, 'unknown')}`,
        );
      }
      leaveOrganization(previousSlug);
      tick();
    },

    async logout() {
      try {
        await within(SIGN_OUT_LIMIT_MS, getAuthManager().logout());
      } catch (error) {
        logger.warn('session', `signing out at the service failed: ${errorMessageOr(error, 'no answer')}`);
      }
      try {
        await getAuthManager().clear_session();
        set({ error: null });
      } catch (error) {
        set({ error: errorMessageOr(error, 'Failed to clear the session') });
        throw error;
      } finally {
        tick();
      }
    },

    async followSharedSession() {
      const previousSlug = readCurrentOrg()?.slug;
      await restore();
      leaveOrganization(previousSlug);
      tick();
    },

    isAuthenticated: readIsAuthenticated,
    setHasHydrated: (value) => set({ _hasHydrated: value }),
    clearError: () => set({ error: null }),
  };
});

const selectTick = (state: AuthState) => state._tick;

function useSessionValue<T>(read: () => T): T {
  const tick = useAuthStore(selectTick);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tick says when to read again
  return useMemo(read, [tick, read]);
}

export function useCurrentUser(): CachedUser | null {
  return useSessionValue(readCurrentUser);
}

export function useCurrentOrg(): CachedOrganization | null {
  return useSessionValue(readCurrentOrg);
}

export function useAuthOrganizations(): CachedOrganization[] {
  return useSessionValue(readOrganizations);
}

export function useIsAuthenticated(): boolean {
  return useSessionValue(readIsAuthenticated);
}
