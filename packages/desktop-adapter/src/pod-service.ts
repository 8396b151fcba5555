// The window's pods, and the object through which pod calls go. The core hears of every write.
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { PodCache } from '@corvantile/state/pod/pod-cache.ts';
import { ExternalPodMethods } from './external-methods.ts';
import { askedAt, forwardToCore } from './invoke.ts';

export class DesktopPodService extends ExternalPodMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new PodCache('window');

  apply_fetched_pods(reply: EncodedMessage): void {
    this.cache.applyFetchedPods(reply, askedAt(reply));
    forwardToCore('appPodApplyFetchedPods', reply, askedAt(reply));
  }

  apply_appended_pods(reply: EncodedMessage): void {
    this.cache.applyAppendedPods(reply, askedAt(reply));
    forwardToCore('appPodApplyAppendedPods', reply, askedAt(reply));
  }

  insert_created_pod(request: EncodedMessage): void {
    if (this.cache.insertCreated(request)) forwardToCore('appPodInsertCreated', request);
  }

  mark_pod_terminated(request: EncodedMessage): void {
    this.cache.markTerminated(request);
    forwardToCore('appPodMarkTerminated', request);
  }

  patch_pod_perpetual(request: EncodedMessage): void {
    this.cache.patchPerpetual(request);
    forwardToCore('appPodPatchPerpetual', request);
  }

  // The core has these from its own connection.
  apply_pod_status_event(request: EncodedMessage): void {
    this.cache.applyStatusEvent(request);
  }

  apply_pod_title_event(request: EncodedMessage): void {
    this.cache.applyTitleEvent(request);
  }

  apply_pod_alias_event(request: EncodedMessage): void {
    this.cache.applyAliasEvent(request);
  }

  apply_agent_status_event(request: EncodedMessage): void {
    this.cache.applyAgentStatusEvent(request);
  }

  apply_pod_snapshot(pod: EncodedMessage): void {
    this.cache.applySnapshot(pod);
  }
}
