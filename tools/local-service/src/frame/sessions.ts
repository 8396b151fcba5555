// Sign-in sessions: an access token for an hour, a refresh token for a month, both revoked together. The data
// file holds only their hashes.
import { createHash, randomBytes } from 'node:crypto';
import { type UserRecord, users } from '../records/accounts.ts';
import { problem } from './problem.ts';
import type { Store, StoredRecord } from './store.ts';

interface SessionRecord extends StoredRecord {
  userId: bigint;
  accessHash: string;
  accessUntil: number;
  /** The access token before the last refresh: calls that were under way then still carry it. */
  previousAccess?: { readonly hash: string; readonly until: number };
  refreshHash: string;
  /** Still good until the newer pair is used, so that a lost reply doesn't sign the user out. */
  previousRefreshHash?: string;
  refreshUntil: number;
}

export interface TokenPair {
  token: string;
  refreshToken: string;
  /** Seconds until the access token ends. */
  expiresIn: bigint;
}

const MONTH_MS = 30 * 24 * 3600 * 1000;
/** How long an access token stays good after its session was refreshed. */
const OVERLAP_MS = 60_000;

export class Sessions {
  readonly #store: Store;
  readonly #accessSeconds: number;

  constructor(store: Store, accessSeconds: number) {
    this.#store = store;
    this.#accessSeconds = accessSeconds;
  }

  get #records() {
    return this.#store.collection<SessionRecord>('sessions');
  }

  /** A new session of that user. */
  open(userId: bigint): TokenPair {
    this.#records.removeWhere((record) => record.refreshUntil < Date.now());
    const pair = this.#newPair();
    this.#records.add({ userId, ...hashesOf(pair), ...this.#endsFromNow() });
    return pair;
  }

  /** A new pair for a refresh token; refuses one that ended, was revoked or was replaced and then used. */
  refresh(refreshToken: string): TokenPair & { userId: bigint } {
    const hash = hashOf(refreshToken);
    const session = this.#records.find(
      (record) => record.refreshHash === hash || record.previousRefreshHash === hash,
    );
    if (!session || session.refreshUntil < Date.now()) {
      throw problem('AUTH_REQUIRED', 'The session has ended: sign in again');
    }
    const pair = this.#newPair();
    this.#records.change(session.id, {
      ...hashesOf(pair),
      ...this.#endsFromNow(),
      previousRefreshHash: hash,
      previousAccess: {
        hash: session.accessHash,
        until: Math.min(session.accessUntil, Date.now() + OVERLAP_MS),
      },
    });
    return { ...pair, userId: session.userId };
  }

  /** The user behind an "Authorization: Bearer …" header. */
  userOfHeader(header: string | null | undefined): UserRecord {
    const session = this.#sessionOfHeader(header);
    const user = session && users(this.#store).get(session.userId);
    if (!user) throw problem('AUTH_REQUIRED', 'Authentication required');
    if (!user.isActive) throw problem('ACCOUNT_DISABLED', 'This account has been disabled');
    return user;
  }

  /** Ends the session that the header or the refresh token belongs to; an unknown one is already over. */
  close(header: string | null, refreshToken: string): void {
    const hash = hashOf(refreshToken);
    const session =
      this.#sessionOfHeader(header) ?? this.#records.find((record) => record.refreshHash === hash);
    if (session) this.#records.remove(session.id);
  }

  closeAllOf(userId: bigint, exceptHeader?: string | null): void {
    const kept = exceptHeader === undefined ? undefined : this.#sessionOfHeader(exceptHeader);
    this.#records.removeWhere((record) => record.userId === userId && record.id !== kept?.id);
  }

  /** Lets every access token end now, as if its hour were over; refresh tokens stay good. */
  expireAccessTokens(): void {
    for (const session of this.#records.all()) {
      this.#records.change(session.id, { accessUntil: 0, previousAccess: undefined });
    }
  }

  #sessionOfHeader(header: string | null | undefined): SessionRecord | undefined {
    const token = /^Bearer (\S+)$/i.exec(header ?? '')?.[1];
    if (!token) return undefined;
    const hash = hashOf(token);
    const session = this.#records.find(
      (record) => record.accessHash === hash || record.previousAccess?.hash === hash,
    );
    if (!session) return undefined;
    if (session.accessHash !== hash) return session.previousAccess!.until < Date.now() ? undefined : session;
    if (session.accessUntil < Date.now()) return undefined;
    if (session.previousRefreshHash) this.#records.change(session.id, { previousRefreshHash: undefined });
    return session;
  }

  #newPair(): TokenPair {
    return { token: newSecret(), refreshToken: newSecret(), expiresIn: BigInt(this.#accessSeconds) };
  }

  #endsFromNow() {
    return { accessUntil: Date.now() + this.#accessSeconds * 1000, refreshUntil: Date.now() + MONTH_MS };
  }
}

/** A token that cannot be guessed. */
export function newSecret(): string {
  return randomBytes(32).toString('base64url');
}

export function hashOf(secret: string): string {
  return createHash('sha256').update(secret).digest('base64url');
}

function hashesOf(pair: TokenPair) {
  return { accessHash: hashOf(pair.token), refreshHash: hashOf(pair.refreshToken) };
}
