// Operations of other people on blocks: applied to the workspaces that this window has loaded, drawn once a burst.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { ApplyRemoteOpRequestSchema } from '@corvantile/schema/blockstore_state';
import { isJsonObject, parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { encode } from '@/lib/session/service-call.ts';
import { linkedBlocks } from './blocks-link.ts';
import type { RealtimeEvent } from './event-subscriptions.ts';
import { reconnectRegistry } from './reconnect-registry.ts';
import { logUnknownEvent } from './unknown-event.ts';

const REDRAW_DELAY_MS = 100;
let redrawWaits = false;

/** The first operation of a burst starts the clock; all of them are drawn when it ends. */
function scheduleRedraw(): void {
  if (redrawWaits) return;
  redrawWaits = true;
  setTimeout(() => {
    redrawWaits = false;
    linkedBlocks()?.redraw();
  }, REDRAW_DELAY_MS);
}

function loadedWorkspaceIds(): string[] {
  return Object.keys(parseJsonObject(getBlockstoreService().last_op_ids_json()) ?? {});
}

export function handleBlockstoreEvent({ type, data: op }: RealtimeEvent): void {
  if (type !== 'blockstore:op') {
    logUnknownEvent(type);
    return;
  }
  if (!isJsonObject(op) || !loadedWorkspaceIds().includes(String(op.workspace_id))) return;
  const { applied_at } = op;
  const appliedAt = typeof applied_at === 'number' ? new Date(applied_at).toISOString() : applied_at;
  const opJson = JSON.stringify({ ...op, applied_at: appliedAt });
  getBlockstoreService().apply_remote_op(encode(ApplyRemoteOpRequestSchema, { opJson }));
  scheduleRedraw();
}

reconnectRegistry.register({
  name: 'blockstore:catchup',
  priority: 'deferred',
  fn: () => {
    const blocks = linkedBlocks();
    if (blocks) for (const workspaceId of loadedWorkspaceIds()) blocks.catchUp(workspaceId);
  },
});
