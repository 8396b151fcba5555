// Which release of the runner program gets installed here: the application's own, or the one that its start names.

import { RUNNER_RELEASE, type RunnerRelease } from '@corvantile/host-contract/runner-release.ts';
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { logEvent } from '../core-log.ts';

export function runnerRelease(given = process.env.CORVANTILE_RUNNER_RELEASE): RunnerRelease {
  if (!given) return RUNNER_RELEASE;
  const { url, version, digests } = (parseJsonObject(given) ?? {}) as Partial<RunnerRelease>;
  if (typeof url === 'string' && typeof version === 'string' && typeof digests === 'object' && digests)
    return { url, version, digests };
  logEvent('warn', 'runner', 'CORVANTILE_RUNNER_RELEASE is not JSON text with url, version and digests');
  return RUNNER_RELEASE;
}
