// Watches the organisation's runners until one is online.
import { useEffect, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { runnerApi } from '@/lib/runners/runner-api.ts';

/**
 * Polls the list of runners on an interval, with a second timer that ends the wait. Both timers
 * belong to one effect, which runs while the wait has begun and its state is `waiting`; leaving
 * that state by either outcome clears them. A retry returns to `waiting` and so starts a fresh
 * pair after a timeout.
 */
const POLL_SECS = 3;
const LIMIT_MS = 10 * 60_000;

type Runner = Awaited<ReturnType<typeof runnerApi.list>>['runners'][number];

export type RunnerWait =
  { kind: 'waiting'; seconds: number } | { kind: 'timeout' } | { kind: 'connected'; runner: Runner };

/** Starts when `begun` is true, and goes on while the page is open. */
export function useRunnerWait(begun: boolean): { wait: RunnerWait; retry: () => void } {
  const [wait, setWait] = useState<RunnerWait>({ kind: 'waiting', seconds: 0 });
  // The effect depends on this boolean and not on `wait`, which changes at each look: restarting
  // the effect every 3 seconds would also restart the limit, and it would never be reached.
  const watching = begun && wait.kind === 'waiting';

  useEffect(() => {
    if (!watching) return;
    // Turned off by the clean-up, so that a reply still under way can't replace a timeout with
    // `connected` or set state after the page is left.
    let open = true;
    const look = async () => {
      // Counts looks rather than reading a clock, and counts before the request, so failures and
      // slow replies don't hold the time back. Outcomes already reached stay as they are.
      setWait((now) => (now.kind === 'waiting' ? { ...now, seconds: now.seconds + POLL_SECS } : now));
      try {
        const runner = (await runnerApi.list()).runners.find(({ status }) => status === 'online');
        if (runner && open) setWait({ kind: 'connected', runner });
      } catch (error) {
        console.warn(
          'The runners could not be listed; the next look may find them:',
          errorMessageOr(error, ''),
        );
      }
    };
    // The first look comes after 3 seconds, not at once.
    const poll = setInterval(look, POLL_SECS * 1000);
    const limit = setTimeout(() => setWait({ kind: 'timeout' }), LIMIT_MS);
    return () => {
      open = false;
      clearInterval(poll);
      clearTimeout(limit);
    };
  }, [watching]);

  return { wait, retry: () => setWait({ kind: 'waiting', seconds: 0 }) };
}

/** "1:05" */
export function minutesAndSeconds(seconds: number): string {
  // 63 gives 1 and a remainder of 3, padded to "1:03". Minutes aren't split into hours.
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
