// Who is signed in at one service: the tokens, the user, the organisations. Kept over a restart, renewed in time.

import { isDeepStrictEqual } from 'node:util';
import { fromBinary } from '@bufbuild/protobuf';
import {
  AuthService,
  LoginRequestSchema,
  type LoginResponse,
  LoginResponseSchema,
  LogoutRequestSchema,
  RefreshTokenRequestSchema,
  RefreshTokenResponseSchema,
} from '@corvantile/schema/auth';
import { ListMyOrgsRequestSchema, ListMyOrgsResponseSchema, OrgService } from '@corvantile/schema/org';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import {
  extractMessage,
  getErrorMessage,
  parseServiceError,
} from '@corvantile/state/service-error/service-error.ts';
import { REFRESH_FALLBACK_TTL_SECS } from '@corvantile/state/session/session-cache.ts';
import {
  type CachedOrganization,
  type CachedUser,
  fromProtoOrganization,
  userFromProto,
} from '@corvantile/state/session/session-records.ts';
import { callConnect } from '../connect-transport.ts';
import { logEvent } from '../core-log.ts';
import type { SessionVault, StoredSession } from './session-vault.ts';

export type Restored =
  | { kind: 'authenticated' }
  | { kind: 'anonymous' }
  /** A stored session was thrown away, for this reason. */
  | { kind: 'anonymous_after_cleanup'; reason: 'damaged' | 'ended' };

/** What the service gives for a sign-in and for a renewal. */
export interface TokenGrant {
  readonly token: string;
  readonly refreshToken: string;
  /** Absent when the service does not say. */
  readonly expiresIn?: number;
}

/** A token is renewed when a quarter of its life is left, a quarter of an hour at most. */
const RENEW_AT_SHARE = 0.25;
const RENEW_AHEAD_SECS = 900;
/** Also how late a renewal can be after the machine slept, since timers sleep too. */
const LONGEST_WAIT_MS = 30_000;
/** After a renewal that failed. */
const RETRY_MS = 10_000;
/** How long a start and a sign-out wait for a service that does not answer. */
const RESTORE_LIMIT_MS = 3000;
const SIGN_OUT_LIMIT_MS = 3000;
/** While the service cannot be reached a session that can be renewed goes on; windows read it as good for this long. */
const OFFLINE_GRACE_SECS = 3600;
/** A renewal asked for right after another one gets that one's result. */
const JUST_RENEWED_MS = 5000;

export interface SessionOwner {
  /** Another user or organisation, or none, is current. */
  changed(): void;
  /** The service has ended the session, without a sign-out here. */
  ended(): void;
  /** Calls that failed because the token could not be renewed would succeed now. */
  recovered(): void;
}

export class Session {
  readonly #apiUrl: string;
  readonly #vault: SessionVault;
  readonly #owner: SessionOwner;
  #held: StoredSession | undefined;
  /**
   * Renewed tokens on their way to the disk. They are used only once they are stored: their first use ends the former
   * ones at the service, and a process that is killed before they are stored could not restore the session.
   */
  #arriving: Pick<StoredSession, 'token' | 'refreshToken' | 'expiresAt'> | undefined;
  /** Counts sign-ins and sign-outs: work that began in one session must not change the next. */
  #sessionNumber = 0;
  #restored: Promise<Restored> | undefined;
  #hasRestored = false;
  #renewal: Promise<TokenGrant> | undefined;
  #renewedAt = 0;
  /** The token before the current one, and the session that it belonged to. */
  #former: { token: string; session: number } | undefined;
  #renewAt = 0;
  /** Calls have failed since the last renewal, for want of a new token. */
  #hasFailedCalls = false;
  #timer: NodeJS.Timeout | undefined;
  /** Writes and removals of the file, one after the other. */
  #storing: Promise<void> = Promise.resolve();
  #unsaved = false;
  #disposed = false;

  constructor(apiUrl: string, vault: SessionVault, owner: SessionOwner) {
    this.#apiUrl = apiUrl;
    this.#vault = vault;
    this.#owner = owner;
  }

  /** The bearer token, empty when signed out. */
  get token(): string {
    return this.#held?.token ?? '';
  }

  get user(): CachedUser | null {
    return this.#held?.user ?? null;
  }

  get organizations(): readonly CachedOrganization[] {
    return this.#held?.organizations ?? [];
  }

  get currentOrg(): CachedOrganization | null {
    return this.#held?.currentOrg ?? null;
  }

  /** True once it is certain that no user is signed in; before that, a stored session may still be read. */
  get isSignedOut(): boolean {
    return this.#hasRestored && !this.#held;
  }

  get isSignedIn(): boolean {
    return (this.expiresAt ?? 0) > nowSecs();
  }

  /** When the session ends for windows, in seconds since 1970; undefined when signed out. */
  get expiresAt(): number | undefined {
    if (!this.#held) return undefined;
    const { expiresAt, refreshToken } = this.#held;
    return refreshToken && expiresAt <= nowSecs() + 60 ? nowSecs() + OFFLINE_GRACE_SECS : expiresAt;
  }

  /** Reads the stored session, once; afterwards gives the current state. */
  async restore(): Promise<Restored> {
    this.#restored ??= this.#restore();
    const restored = await this.#restored;
    this.#hasRestored = true;
    if (this.#held) return { kind: 'authenticated' };
    this.#restored = Promise.resolve({ kind: 'anonymous' });
    return restored.kind === 'authenticated' ? { kind: 'anonymous' } : restored;
  }

  async #restore(): Promise<Restored> {
    const session = this.#sessionNumber;
    const content = await this.#vault.load().catch((error: unknown) => {
      logEvent('error', 'session', `the stored session cannot be read: ${extractMessage(error)}`);
      return { kind: 'locked' } as const;
    });
    // A sign-in or sign-out that was quicker than the disk counts.
    if (this.#sessionNumber !== session) return { kind: this.#held ? 'authenticated' : 'anonymous' };
    if (content.kind === 'nothing') return { kind: 'anonymous' };
    if (content.kind === 'locked') {
      logEvent(
        'warn',
        'session',
        'a stored session is there, but its key is not at hand; it stays until the next sign-in',
      );
      return { kind: 'anonymous' };
    }
    if (content.kind === 'damaged') {
      logEvent('warn', 'session', 'the stored session is damaged and was removed');
      await this.#forget().catch(() => {});
      return { kind: 'anonymous_after_cleanup', reason: 'damaged' };
    }
    this.#held = content.session;
    this.#planRenewal(content.session.expiresAt - nowSecs());
    this.#owner.changed();
    if (content.session.expiresAt <= nowSecs()) await within(RESTORE_LIMIT_MS, this.renew());
    return this.#held ? { kind: 'authenticated' } : { kind: 'anonymous_after_cleanup', reason: 'ended' };
  }

  async signIn(email: string, password: string): Promise<LoginResponse> {
    const request = encodeMessage(LoginRequestSchema, { email, password });
    const reply = fromBinary(LoginResponseSchema, await this.#call(AuthService.method.login.name, request));
    if (!reply.token) throw new Error('The service accepted the sign-in but gave no session.');
    this.#sessionNumber++;
    await this.#take(
      { token: reply.token, refreshToken: reply.refreshToken, expiresIn: lifetimeOf(reply) },
      reply.user && userFromProto(reply.user),
    );
    return reply;
  }

  /** Takes over a session that a window obtained. An empty refresh token and an absent user keep what was there. */
  async apply(token: string, refreshToken: string, user: CachedUser | undefined): Promise<void> {
    if (!token) return this.clear();
    this.#sessionNumber++;
    await this.#take({ token, refreshToken }, user);
  }

  /** Gets new tokens. Calls that overlap share one renewal; a session that the service has ended is cleared. */
  renew(): Promise<TokenGrant> {
    if (!this.#renewal && Date.now() - this.#renewedAt < JUST_RENEWED_MS && this.#held) {
      const { token, refreshToken, expiresAt } = this.#held;
      return Promise.resolve({ token, refreshToken, expiresIn: expiresAt - nowSecs() });
    }
    this.#renewal ??= this.#renew().finally(() => {
      this.#renewal = undefined;
    });
    return this.#renewal;
  }

  async #renew(): Promise<TokenGrant> {
    const before = this.#held;
    const session = this.#sessionNumber;
    if (!before?.refreshToken) throw new Error(JSON.stringify({ kind: 'auth_expired' }));
    const request = encodeMessage(RefreshTokenRequestSchema, { refreshToken: before.refreshToken });
    let reply: Uint8Array;
    try {
      // The old token may have ended: the refresh token alone speaks for the session here.
      reply = await this.#call(AuthService.method.refreshToken.name, request, '');
    } catch (error) {
      if (isRefusal(error) && this.#sessionNumber === session) {
        logEvent('warn', 'session', 'the service has ended the session');
        await this.clear().catch(() => {});
        this.#owner.ended();
      } else if (this.#sessionNumber === session) {
        this.#renewAt = Date.now() + RETRY_MS;
        this.#watch();
      }
      throw error;
    }
    const fresh = fromBinary(RefreshTokenResponseSchema, reply);
    if (!fresh.token) throw new Error('The service gave no new session.');
    // Signed out, or signed in anew, while the service was answering.
    if (this.#sessionNumber !== session) throw new Error(JSON.stringify({ kind: 'auth_expired' }));
    const grant = {
      token: fresh.token,
      refreshToken: fresh.refreshToken || before.refreshToken,
      expiresIn: lifetimeOf(fresh),
    };
    const { token, refreshToken, expiresIn = REFRESH_FALLBACK_TTL_SECS } = grant;
    this.#arriving = { token, refreshToken, expiresAt: nowSecs() + expiresIn };
    await this.#save();
    // Signed out while they were stored, which has removed them again.
    if (!this.#held || this.#sessionNumber !== session)
      throw new Error(JSON.stringify({ kind: 'auth_expired' }));
    this.#held = { ...this.#held, ...this.#arriving };
    this.#arriving = undefined;
    this.#renewedAt = Date.now();
    this.#former = { token: before.token, session };
    this.#planRenewal(expiresIn);
    if (this.#hasFailedCalls) this.#owner.recovered();
    this.#hasFailedCalls = false;
    return grant;
  }

  /**
   * Called when the service has refused this token. Renews the session and gives the new token, or undefined when the
   * session has ended or the token belonged to another one. Rejects when the service can't be reached: the call may
   * succeed later.
   */
  async replacementOf(token: string): Promise<string | undefined> {
    if (token !== this.token) {
      const { token: former, session } = this.#former ?? {};
      return token === former && session === this.#sessionNumber ? this.token : undefined;
    }
    this.#renewedAt = 0;
    try {
      return (await this.renew()).token;
    } catch (error) {
      logEvent('warn', 'session', `renewing a refused token failed: ${parseServiceError(error).kind}`);
      if (token !== this.token || !this.#held?.refreshToken) return undefined;
      this.#hasFailedCalls = true;
      throw new Error(`The session could not be renewed: ${getErrorMessage(error)}`);
    }
  }

  /** Renews when the time has come; called on resume as well. */
  renewIfDue(): void {
    if (!this.#held?.refreshToken || Date.now() < this.#renewAt) return;
    this.renew().catch((error: unknown) => {
      logEvent('warn', 'session', `renewing failed: ${parseServiceError(error).kind}`);
    });
  }

  async fetchOrganizations(): Promise<readonly CachedOrganization[]> {
    const request = encodeMessage(ListMyOrgsRequestSchema, {});
    const { typeName } = OrgService;
    const session = this.#sessionNumber;
    const target = {
      apiUrl: this.#apiUrl,
      token: this.token,
      renewed: (token: string) => this.replacementOf(token),
    };
    const reply = await callConnect(target, typeName, 'ListMyOrgs', request);
    const organizations = fromBinary(ListMyOrgsResponseSchema, reply).items.map((org) =>
      fromProtoOrganization(org),
    );
    if (this.#sessionNumber !== session) return this.organizations;
    await this.setOrganizations(organizations);
    return organizations;
  }

  /** The current organisation stays current while it is in the list; otherwise the first one is. */
  async setOrganizations(organizations: readonly CachedOrganization[]): Promise<void> {
    if (!this.#held) return;
    const current = organizations.find((org) => org.id === this.currentOrg?.id) ?? organizations[0] ?? null;
    await this.#change({ organizations, currentOrg: current });
  }

  async setCurrentOrg(org: CachedOrganization | null): Promise<void> {
    if (this.#held) await this.#change({ currentOrg: org });
  }

  /** Ends the session at the service, as far as it answers soon, and in any case here. */
  async signOut(): Promise<void> {
    const session = this.#sessionNumber;
    // A renewal that is under way would leave behind tokens that are never revoked.
    if (this.#renewal) await within(SIGN_OUT_LIMIT_MS, this.#renewal);
    const held = this.#held;
    if (held) {
      const request = encodeMessage(LogoutRequestSchema, { refreshToken: held.refreshToken });
      const revoked = await within(SIGN_OUT_LIMIT_MS, this.#call(AuthService.method.logout.name, request));
      if (!revoked)
        logEvent('warn', 'session', 'the service did not confirm the sign-out; the session is cleared here');
    }
    if (this.#sessionNumber === session) await this.clear();
  }

  /** Forgets the session here. Rejects when the stored one could not be removed. */
  async clear(): Promise<void> {
    const was = this.#held;
    this.#held = undefined;
    this.#arriving = undefined;
    this.#sessionNumber++;
    clearTimeout(this.#timer);
    if (was) this.#owner.changed();
    await this.#forget();
  }

  /** Settles when the last change is on the disk. */
  async dispose(): Promise<void> {
    if (this.#renewal) await within(SIGN_OUT_LIMIT_MS, this.#renewal);
    this.#disposed = true;
    clearTimeout(this.#timer);
    await this.#storing;
  }

  #call(method: string, request: Uint8Array, token = this.token): Promise<Uint8Array> {
    return callConnect({ apiUrl: this.#apiUrl, token }, AuthService.typeName, method, request);
  }

  async #take(grant: TokenGrant, user: CachedUser | undefined): Promise<void> {
    const lifetime = grant.expiresIn ?? REFRESH_FALLBACK_TTL_SECS;
    const sameUser = !user || user.id === this.#held?.user?.id;
    this.#arriving = undefined;
    this.#planRenewal(lifetime);
    await this.#change({
      token: grant.token,
      refreshToken: grant.refreshToken || (sameUser ? this.#held?.refreshToken : '') || '',
      expiresAt: nowSecs() + lifetime,
      user: user ?? this.user,
      // The organisations belong to the former user.
      ...(sameUser ? {} : { organizations: [], currentOrg: null }),
    });
  }

  async #change(fields: Partial<StoredSession>): Promise<void> {
    const before = this.#held;
    this.#held = { ...SIGNED_OUT, ...before, ...fields };
    // The organisations are asked for often, and are mostly what they were.
    if (isDeepStrictEqual(before, this.#held)) return;
    if (before?.user?.id !== this.user?.id || before?.currentOrg?.slug !== this.currentOrg?.slug)
      this.#owner.changed();
    await this.#save();
  }

  /** A session that cannot be stored can still be used until the application ends. */
  #save(): Promise<void> {
    this.#storing = this.#storing.then(async () => {
      if (!this.#held?.token) return;
      try {
        await this.#vault.save({ ...this.#held, ...this.#arriving });
        this.#unsaved = false;
      } catch (error) {
        this.#unsaved = true;
        const reason = extractMessage(error);
        logEvent(
          'error',
          'session',
          `the session could not be stored, a restart may ask to sign in again: ${reason}`,
        );
      }
    });
    return this.#storing;
  }

  #forget(): Promise<void> {
    const removal = this.#storing.then(() => (this.#held ? undefined : this.#vault.remove()));
    this.#storing = removal.catch((error: unknown) => {
      logEvent('error', 'session', `the stored session could not be removed: ${extractMessage(error)}`);
    });
    return removal;
  }

  #planRenewal(lifetimeSecs: number): void {
    const ahead = Math.min(lifetimeSecs * RENEW_AT_SHARE, RENEW_AHEAD_SECS);
    this.#renewAt = Date.now() + (lifetimeSecs - ahead) * 1000;
    this.#watch();
  }

  #watch(): void {
    clearTimeout(this.#timer);
    if (this.#disposed) return;
    const wait = Math.min(Math.max(this.#renewAt - Date.now(), 1000), LONGEST_WAIT_MS);
    this.#timer = setTimeout(() => {
      if (this.#unsaved) void this.#save();
      this.renewIfDue();
      this.#watch();
    }, wait).unref();
  }
}

const SIGNED_OUT: StoredSession = {
  token: '',
  refreshToken: '',
  expiresAt: 0,
  user: null,
  organizations: [],
  currentOrg: null,
};

/** Seconds; a reply that leaves the lifetime out reads as 0. */
export function lifetimeOf(reply: { expiresIn: bigint }): number | undefined {
  return Number(reply.expiresIn) || undefined;
}

function nowSecs(): number {
  return Math.floor(Date.now() / 1000);
}

/** Whether the service has judged the session, rather than failed to answer. */
function isRefusal(error: unknown): boolean {
  const failure = parseServiceError(error);
  return failure.kind === 'http' && (failure.status === 401 || failure.status === 403);
}

/** Whether it succeeded in time. What comes later is ignored. */
function within(limitMs: number, work: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, limitMs, false);
    work
      .then(
        () => resolve(true),
        () => resolve(false),
      )
      .finally(() => clearTimeout(timer));
  });
}
