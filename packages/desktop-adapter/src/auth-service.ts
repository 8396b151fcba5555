// The window's copy of the session. The core owns it: it keeps the tokens and adds them to every call. So unlike the
// other caches, this one waits for the core: the first call after a sign-in must find the new token there.
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { parseSessionPayload, SessionCache } from '@corvantile/state/session/session-cache.ts';
import type { CachedOrganization, CachedUser } from '@corvantile/state/session/session-records.ts';
import { invoke } from './invoke.ts';
import { logger } from './window-logger.ts';

async function invokeForText(channel: string, ...args: unknown[]): Promise<string | null> {
  return ((await invoke(channel, ...args)) as string | null | undefined) || null;
}

/** Comes when it is first needed: a window's first screen must not wait for the code of the messages. */
const sessionMessages = () => import('@corvantile/state/session/session-records.ts');

export class DesktopAuthService {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache: SessionCache;
  readonly baseUrl: string;

  constructor(baseUrl = '', now: () => number = Date.now) {
    this.baseUrl = baseUrl;
    this.cache = new SessionCache(now);
  }

  /** Seconds since the epoch, or null when no user is signed in. */
  expires_at(): number | null {
    return this.cache.expiresAt ?? null;
  }

  /**
   * Takes over the session that the core restored, and gives the core's answer: JSON with `kind` "authenticated",
   * "anonymous" or "anonymous_after_cleanup" (with a `reason`).
   */
  async bootstrap(): Promise<string> {
    const { currentUser, currentOrganization } = this.cache;
    const answer = (await invoke('authBootstrap')) as string;
    try {
      const result = parseJsonObject(answer);
      if (result?.kind === 'authenticated') {
        const [token, expiresAt, organizations] = await Promise.all([
          invokeForText('authGetToken'),
          invoke('authGetExpiresAt') as Promise<number | null | undefined>,
          invokeForText('authGetOrganizationsJson'),
        ]);
        const user = (result.user as CachedUser | undefined) ?? null;
        // The user may have chosen another organisation meanwhile: the call that tells the core is on its way.
        const isChosen =
          user?.id === currentUser?.id && this.cache.currentOrganization !== currentOrganization;
        // All at once: a reader must never get a mixture of the old and the new session.
        this.cache.token = token ?? undefined;
        this.cache.setExpiry(expiresAt ?? undefined);
        this.cache.setUser(user);
        if (!isChosen)
          this.cache.setCurrentOrganization((result.current_org as CachedOrganization | undefined) ?? null);
        this.cache.setOrganizationsJson(organizations);
      } else {
        this.cache.clear();
      }
    } catch (failure) {
      logger.warn('session', `the restored session is incomplete in this window: ${String(failure)}`);
    }
    return answer;
  }

  async login(email: string, password: string): Promise<string> {
    const answer = (await invoke('authLogin', email, password)) as string;
    warnWithoutLifetime(this.cache.takeSignIn(parseSessionPayload(answer)));
    return answer;
  }

  async refresh_token(): Promise<string> {
    const answer = (await invoke('authRefreshToken')) as string;
    warnWithoutLifetime(this.cache.takeRenewal(parseSessionPayload(answer)));
    return answer;
  }

  /** Signs out at the service as well. */
  async logout(): Promise<void> {
    await invoke('authLogout');
    this.cache.clear();
  }

  /** Signs out on this machine alone. */
  async clear_session(): Promise<void> {
    await invoke('authClearSession');
    this.cache.clear();
  }

  async fetch_organizations(): Promise<string> {
    const answer = (await invoke('authFetchOrganizations')) as string;
    const before = this.cache.currentOrganization;
    const current = await invokeForText('authGetCurrentOrgJson');
    this.cache.setOrganizationsJson(answer);
    // A choice that was made meanwhile is on its way to the core.
    if (this.cache.currentOrganization === before) this.cache.setCurrentOrganizationJson(current);
    return answer;
  }

  async apply_session(request: EncodedMessage): Promise<void> {
    const { readApplySession } = await sessionMessages();
    const session = readApplySession(request); // What can't be read must not reach the core.
    await invoke('authApplySessionProto', request);
    this.cache.applySession(session);
  }

  async set_organizations(request: EncodedMessage): Promise<void> {
    const { readSetOrganizations } = await sessionMessages();
    const organizations = readSetOrganizations(request);
    await invoke('authSetOrganizationsProto', request);
    this.cache.setOrganizationList(organizations);
  }

  /** The window changes before the core does, so that its screens show the chosen organisation at once. */
  async set_current_org(request: EncodedMessage): Promise<void> {
    const { readSetCurrentOrg } = await sessionMessages();
    this.cache.setCurrentOrganization(readSetCurrentOrg(request));
    await invoke('authSetCurrentOrgProto', request);
  }

  // Part of the published interface, like `external-methods.ts`. Don't remove or rename these. ----------

  is_authenticated(): boolean {
    return this.cache.isAuthenticated();
  }

  get_current_user_json(): string | null {
    return this.cache.currentUserJson();
  }

  get_current_org_json(): string | null {
    return this.cache.currentOrganizationJson();
  }

  get_organizations_json(): string {
    return this.cache.organizationsJson();
  }
}

function warnWithoutLifetime(lifetimeNamed: boolean): void {
  if (!lifetimeNamed) console.warn('auth: server did not return expires_in; falling back to 3600s');
}
