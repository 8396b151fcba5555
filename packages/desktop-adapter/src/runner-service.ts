// The window's runners, and the object through which runner calls go. The core hears of every write.
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { RunnerCache } from '@corvantile/state/runner/runner-cache.ts';
import { ExternalRunnerMethods } from './external-methods.ts';
import { askedAt, forwardToCore, invokeForBytes } from './invoke.ts';

/**
 * Writes go to the window's cache first and then, as the same message, to the core. Snapshots are
 * the exception: they bring what the core already holds, so they stop at the cache.
 */
export class DesktopRunnerService extends ExternalRunnerMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new RunnerCache('window');

  /**
   * The cache and the core both get the time from `askedAt`, so they date the reply alike. The two
   * fetches below do the same.
   */
  apply_fetched_runners(reply: EncodedMessage): void {
    this.cache.applyFetched(reply, askedAt(reply));
    forwardToCore('appRunnerApplyFetched', reply, askedAt(reply));
  }

  apply_fetched_available_runners(reply: EncodedMessage): void {
    this.cache.applyFetchedAvailable(reply, askedAt(reply));
    forwardToCore('appRunnerApplyFetchedAvailable', reply, askedAt(reply));
  }

  apply_fetched_current_runner(reply: EncodedMessage): void {
    this.cache.applyFetchedCurrent(reply, askedAt(reply));
    forwardToCore('appRunnerApplyFetchedCurrent', reply, askedAt(reply));
  }

  /**
   * This is a change and not a fetched reply, so no asking time goes with it; patching and
   * removing work the same way.
   */
  set_current_runner_proto(request: EncodedMessage): void {
    this.cache.setCurrent(request);
    forwardToCore('appRunnerSetCurrent', request);
  }

  patch_cached_runner(request: EncodedMessage): void {
    this.cache.patch(request);
    forwardToCore('appRunnerPatch', request);
  }

  remove_cached_runner(request: EncodedMessage): void {
    this.cache.remove(request);
    forwardToCore('appRunnerRemove', request);
  }

  /**
   * Called by the realtime mirror with the core's own data. Forwarding it would send the core its
   * own state back. An absent list arrives from there as empty bytes, and `isPart` is passed on
   * unchanged.
   */
  apply_runners_snapshot(
    runners: EncodedMessage,
    available: EncodedMessage,
    current: EncodedMessage,
    isPart?: boolean,
  ): void {
    this.cache.applySnapshot(runners, available, current, isPart);
  }

  /** `AuthorizeRunnerRequest` to `AuthorizeRunnerResponse`. */
  authorize_runner(request: Uint8Array): Promise<Uint8Array> {
    // Leaves the cache alone: the caller gets the reply bytes and must apply any change itself.
    return invokeForBytes('runnerAuthorizeRunner', request);
  }

  /** `GetRunnerAuthStatusRequest` to `RunnerAuthStatus`. */
  get_auth_status(request: Uint8Array): Promise<Uint8Array> {
    return invokeForBytes('runnerGetAuthStatus', request);
  }
}
