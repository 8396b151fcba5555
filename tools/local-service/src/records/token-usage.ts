// The model tokens that agents have consumed, day by day.
import type { Store, StoredRecord } from '../frame/store.ts';

export interface Tokens {
  inputTokens: bigint;
  outputTokens: bigint;
  cacheCreationTokens: bigint;
  cacheReadTokens: bigint;
}

/** What one agent of one user used with one model on one day. */
export interface UsageRecord extends StoredRecord, Tokens {
  orgId: bigint;
  day: string;
  agentSlug: string;
  userId: bigint;
  model: string;
}
export const tokenUsage = (store: Store) => store.collection<UsageRecord>('token_usage');
