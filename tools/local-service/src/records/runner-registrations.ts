// How machines ask to become runners, and the key by which a runner program is known afterwards.
import { notFound, problem } from '../frame/problem.ts';
import { hashOf } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { type OrganizationRecord, organizations } from './accounts.ts';

interface RunnerTokenRecord extends StoredRecord {
  orgId: bigint;
  createdById: bigint;
  name: string;
  labels: string[];
  hash: string;
  /** 0: as often as wanted. */
  maxUses: number;
  usedCount: number;
  expiresAt: string;
  createdAt: string;
}

export const runnerTokens = (store: Store) => store.collection<RunnerTokenRecord>('runner_tokens');

/** Lets a machine join by a registration token, and counts that use of it once the machine has joined. */
export function withRunnerToken<Joined>(
  store: Store,
  secret: string,
  join: (org: OrganizationRecord, token: RunnerTokenRecord) => Joined,
): Joined {
  const hash = hashOf(secret);
  const token = runnerTokens(store).find((candidate) => candidate.hash === hash);
  const isGood =
    token && Date.parse(token.expiresAt) > Date.now() && (!token.maxUses || token.usedCount < token.maxUses);
  const org = token && organizations(store).get(token.orgId);
  if (!isGood || !org) throw problem('AUTH_REQUIRED', 'The registration token is invalid or has expired');
  const joined = join(org, token);
  runnerTokens(store).change(token.id, { usedCount: token.usedCount + 1 });
  return joined;
}

/** A runner that waits in its terminal until a user authorises it. */
interface RunnerLoginRecord extends StoredRecord {
  authKey: string;
  nodeId: string;
  createdAt: number;
  /** What a runner program says of its machine. */
  hostInfoJson?: string;
  runnerVersion?: string;
  runnerId?: bigint;
  orgSlug: string;
}

export const runnerLogins = (store: Store) => store.collection<RunnerLoginRecord>('runner_logins');

const LOGIN_LIFE_MS = 15 * 60_000;

export function runnerLogin(store: Store, authKey: string) {
  const login = runnerLogins(store).find((candidate) => candidate.authKey === authKey);
  if (!login) throw notFound('Authorization');
  const { runnerId, createdAt } = login;
  const isOver = createdAt + LOGIN_LIFE_MS < Date.now();
  const status = runnerId !== undefined ? 'authorized' : isOver ? 'expired' : 'pending';
  return { ...login, status } as const;
}

/** The program that keeps a runner online. */
interface RunnerProgramRecord extends StoredRecord {
  runnerId: bigint;
  keyHash: string;
  lastSeen: number;
}

export const runnerPrograms = (store: Store) => store.collection<RunnerProgramRecord>('runner_programs');
