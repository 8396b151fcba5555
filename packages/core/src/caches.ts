// The core's caches: what all windows together know, kept up to date by events.

import { AutopilotCache } from '@corvantile/state/autopilot/autopilot-cache.ts';
import { ChannelCache } from '@corvantile/state/channel/channel-cache.ts';
import { MeshCache } from '@corvantile/state/mesh/mesh-cache.ts';
import { PodCache } from '@corvantile/state/pod/pod-cache.ts';
import { RunnerCache } from '@corvantile/state/runner/runner-cache.ts';
import { extractMessage } from '@corvantile/state/service-error/service-error.ts';
import { logEvent } from './core-log.ts';
import type { RealtimeEvent } from './events/event-connection.ts';

export class Caches {
  readonly pods = new PodCache('core');
  readonly runners = new RunnerCache('core');
  readonly channels = new ChannelCache('core');
  readonly autopilot = new AutopilotCache();
  readonly mesh = new MeshCache();

  /** An event that one cache cannot take in still reaches the others. */
  takeIn(event: RealtimeEvent): void {
    for (const cache of [this.pods, this.runners, this.channels, this.autopilot, this.mesh]) {
      try {
        (cache as { applyEvent?(event: RealtimeEvent): void }).applyEvent?.(event);
      } catch (error) {
        logEvent('warn', 'realtime', `${event.type} could not be taken in: ${extractMessage(error)}`);
      }
    }
  }
}
