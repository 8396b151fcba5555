// The core's caches: what all windows together know, kept up to date by events.

import { AutopilotCache } from '@corvantile/state/autopilot/autopilot-cache.ts';
import { BlockCache, normalizedOp } from '@corvantile/state/blocks/block-cache.ts';
import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { ChannelCache } from '@corvantile/state/channel/channel-cache.ts';
import { isKnownEvent, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { MeshCache } from '@corvantile/state/mesh/mesh-cache.ts';
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { PodCache } from '@corvantile/state/pod/pod-cache.ts';
import { RunnerCache } from '@corvantile/state/runner/runner-cache.ts';
import { extractMessage } from '@corvantile/state/service-error/service-error.ts';
import { logEvent } from './core-log.ts';

export class Caches {
  readonly pods = new PodCache('core');
  readonly runners = new RunnerCache('core');
  readonly channels = new ChannelCache('core');
  readonly autopilot = new AutopilotCache();
  readonly mesh = new MeshCache();
  readonly blocks = new BlockCache();
  /** Record types of the blocks' workspaces, by workspace. */
  readonly blockTypes = new Map<string, Block[]>();

  readonly #followers: readonly ((event: RealtimeEvent) => void)[] = [
    (event) => this.pods.applyEvent(event),
    (event) => this.runners.applyEvent(event),
    (event) => this.channels.applyEvent(event),
    (event) => this.autopilot.applyEvent(event),
    (event) => this.mesh.applyEvent(event),
    (event) => this.#applyBlockOperation(event),
  ];

  /** An event that one cache cannot take in still reaches the others. */
  takeIn(event: RealtimeEvent): void {
    for (const follow of this.#followers) {
      try {
        follow(event);
      } catch (error) {
        logEvent('warn', 'realtime', `${event.type} could not be taken in: ${extractMessage(error)}`);
      }
    }
  }

  /** Operations are applied to loaded workspaces only; others include them when they are loaded. */
  #applyBlockOperation(event: RealtimeEvent): void {
    if (!isKnownEvent(event) || event.type !== 'blockstore:op' || !isJsonObject(event.data)) return;
    const operation = normalizedOp(event.data);
    if (operation.workspace_id in this.blocks.lastOpIds) this.blocks.applyOp(operation);
  }
}
