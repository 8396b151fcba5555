// Runners as they are kept: the message that clients get, which names its organisation itself.
import type { Runner } from '@corvantile/schema/runner_api';
import type { Store } from '../frame/store.ts';

export interface RunnerRecord extends Runner {
  /** The version that it is about to install. */
  upgradingTo?: string | undefined;
}

export const runners = (store: Store) => store.collection<RunnerRecord>('runners');

export const LATEST_RUNNER_VERSION = '1.8.2';
