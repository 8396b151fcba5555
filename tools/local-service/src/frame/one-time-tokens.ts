// Secrets that do one thing once: what a mail's link or a sign-in page hands back.
import { hashOf, newSecret } from './sessions.ts';
import type { Store, StoredRecord } from './store.ts';

export type TokenPurpose = 'verify_email' | 'reset_password' | 'oauth_code';

interface TokenRecord extends StoredRecord {
  purpose: TokenPurpose;
  userId: bigint;
  hash: string;
  until: number;
}

export class OneTimeTokens {
  readonly #store: Store;

  constructor(store: Store) {
    this.#store = store;
  }

  get #records() {
    return this.#store.collection<TokenRecord>('one_time_tokens');
  }

  /** A new token; an earlier one of that user for the same purpose is void. */
  issue(purpose: TokenPurpose, userId: bigint, hours: number): string {
    this.#records.removeWhere((record) => record.purpose === purpose && record.userId === userId);
    const token = newSecret();
    this.#records.add({ purpose, userId, hash: hashOf(token), until: Date.now() + hours * 3_600_000 });
    return token;
  }

  /** The user to whom the token belongs; undefined when it is unknown or too old. */
  holder(purpose: TokenPurpose, token: string): bigint | undefined {
    const hash = hashOf(token);
    const record = this.#records.find(
      (candidate) => candidate.purpose === purpose && candidate.hash === hash,
    );
    return record && record.until > Date.now() ? record.userId : undefined;
  }

  /** As `holder`, and from now on the token is void. */
  redeem(purpose: TokenPurpose, token: string): bigint | undefined {
    const userId = this.holder(purpose, token);
    if (userId !== undefined) {
      this.#records.removeWhere((record) => record.purpose === purpose && record.userId === userId);
    }
    return userId;
  }
}
