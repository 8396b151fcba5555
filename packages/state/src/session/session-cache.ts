// Who is signed in, for how long, and in which organisation, as it can be read without waiting. A window's first screen
// needs it, so it does without the code of the messages.
import { isJsonObject, parseJson, parseJsonList, parseJsonObject } from '../messages/json-text.ts';
import { keepIfSame } from '../records/same-record.ts';
import type { AppliedSession, CachedOrganization, CachedUser } from './session-records.ts';

/** A token's lifetime when the service names none. */
export const REFRESH_FALLBACK_TTL_SECS = 3600;

/** What a sign-in or a renewal answers, as JSON. */
export interface SessionPayload {
  token?: string;
  refresh_token?: string;
  /** Seconds from now. */
  expires_in?: number;
  user?: CachedUser;
}

export class SessionCache {
  readonly #now: () => number;
  /** Seconds since the epoch. */
  #expiresAt: number | undefined;
  #user: CachedUser | null = null;
  #organization: CachedOrganization | null = null;
  #organizations: readonly CachedOrganization[] = [];
  token: string | undefined;
  refreshToken: string | undefined;

  /** `now` gives milliseconds since the epoch. */
  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  /** Records are the same objects until they change. */
  get currentUser(): CachedUser | null {
    return this.#user;
  }

  get currentOrganization(): CachedOrganization | null {
    return this.#organization;
  }

  get organizations(): readonly CachedOrganization[] {
    return this.#organizations;
  }

  get expiresAt(): number | undefined {
    return this.#expiresAt;
  }

  /** False from the very second in which the token expires. */
  isAuthenticated(): boolean {
    return Boolean(this.token) && this.#expiresAt !== undefined && this.#expiresAt > this.#nowInSeconds();
  }

  currentUserJson(): string | null {
    return this.#user && JSON.stringify(this.#user);
  }

  currentOrganizationJson(): string | null {
    return this.#organization && JSON.stringify(this.#organization);
  }

  organizationsJson(): string {
    return JSON.stringify(this.#organizations);
  }

  setExpiry(expiresAt: number | undefined): void {
    this.#expiresAt = expiresAt;
  }

  /** The token expires so many seconds from now. */
  expireIn(seconds: number): void {
    this.#expiresAt = this.#nowInSeconds() + seconds;
  }

  setUser(user: CachedUser | null): void {
    this.#user = keepIfSame(this.#user, user);
  }

  setCurrentOrganization(organization: CachedOrganization | null): void {
    this.#organization = keepIfSame(this.#organization, organization);
  }

  setOrganizationList(organizations: readonly CachedOrganization[]): void {
    this.#organizations = keepIfSame(this.#organizations, organizations);
  }

  /** Text that holds no organisation reads as none. */
  setCurrentOrganizationJson(json: string | null | undefined): void {
    this.setCurrentOrganization((parseJsonObject(json) as CachedOrganization | undefined) ?? null);
  }

  setOrganizationsJson(json: string | null | undefined): void {
    this.setOrganizationList(parseJsonList(json) as CachedOrganization[]);
  }

  /** The answer to a sign-in; what it leaves out stays. False when the service named no lifetime. */
  takeSignIn(payload: SessionPayload): boolean {
    if (payload.token) this.token = payload.token;
    if (payload.refresh_token) this.refreshToken = payload.refresh_token;
    if (payload.user) this.setUser(payload.user);
    return this.#takeLifetime(payload.expires_in);
  }

  /** The answer to a renewal; a token that it leaves out is gone. False when the service named no lifetime. */
  takeRenewal(payload: SessionPayload): boolean {
    this.token = payload.token;
    this.refreshToken = payload.refresh_token;
    return this.#takeLifetime(payload.expires_in);
  }

  /** A session that began elsewhere. Without a refresh token or a user, those that were there stay. */
  applySession({ token, refreshToken, user }: AppliedSession): void {
    this.token = token || undefined;
    if (refreshToken) this.refreshToken = refreshToken;
    this.expireIn(REFRESH_FALLBACK_TTL_SECS);
    if (user) this.setUser(user);
  }

  clear(): void {
    this.token = undefined;
    this.refreshToken = undefined;
    this.#expiresAt = undefined;
    this.#user = null;
    this.#organization = null;
    this.#organizations = [];
  }

  #takeLifetime(expiresIn: number | undefined): boolean {
    this.expireIn(expiresIn ?? REFRESH_FALLBACK_TTL_SECS);
    return expiresIn !== undefined;
  }

  #nowInSeconds(): number {
    return Math.floor(this.#now() / 1000);
  }
}

/** Reads the JSON of a sign-in or a renewal. Throws when it isn't an object. */
export function parseSessionPayload(json: string): SessionPayload {
  const payload = parseJson(json);
  if (!isJsonObject(payload)) throw new Error('The session that the service sent could not be read.');
  return payload as SessionPayload;
}
