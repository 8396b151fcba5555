// The window's loops and runs. The core keeps none: loop events make the window fetch again.
import { LoopCache } from '@corvantile/state/loop/loop-cache.ts';
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { ExternalLoopMethods } from './external-methods.ts';
import { askedAt } from './invoke.ts';

/**
 * Reading comes from the base class, which finds its data through `cache`, so that field's name
 * must stay. The methods here change the window's cache and forward nothing. Those that take a
 * fetched reply add the time of its request; the others pass their argument on as it is.
 */
export class DesktopLoopService extends ExternalLoopMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new LoopCache();

  /**
   * Pass the very object that `invokeForBytes` returned. The time is remembered by object
   * identity, so a copy of the bytes would count as asked for now and could seem newer than events
   * that came while the request was under way.
   */
  apply_fetched_loops(reply: EncodedMessage): void {
    this.cache.applyFetchedLoops(reply, askedAt(reply));
  }

  apply_fetched_current_loop(reply: EncodedMessage): void {
    this.cache.applyFetchedCurrentLoop(reply, askedAt(reply));
  }

  apply_appended_runs(reply: EncodedMessage): void {
    this.cache.applyAppendedRuns(reply, askedAt(reply));
  }

  apply_renewed_runs(reply: EncodedMessage): void {
    this.cache.applyRenewedRuns(reply, askedAt(reply));
  }

  set_current_loop(request: EncodedMessage): void {
    this.cache.setCurrentLoop(request);
  }

  clear_current_loop(request: EncodedMessage): void {
    this.cache.clearCurrentLoop(request);
  }

  patch_loop_from_action(request: EncodedMessage): void {
    this.cache.patchLoopFromAction(request);
  }

  remove_loop(slug: string): void {
    this.cache.removeLoop(slug);
  }

  insert_loop_run(request: EncodedMessage): void {
    this.cache.insertLoopRun(request);
  }

  patch_loop_run_status(request: EncodedMessage): void {
    this.cache.patchLoopRunStatus(request);
  }

  clear_loop_runs(request: EncodedMessage): void {
    this.cache.clearLoopRuns(request);
  }
}
