// Operations of other people on blocks: applied to the workspaces that this window has loaded, drawn once a burst.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { ApplyRemoteOpRequestSchema } from '@corvantile/schema/blockstore_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { forgetRecordsWithOrganization } from '@/lib/workspace/organization-records.ts';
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

const loadedWorkspaceIds = () => Object.keys(getBlockstoreService().cache.lastOpIds);

export function handleBlockstoreEvent({ type, data: op }: RealtimeEvent): void {
  if (type !== 'blockstore:op') {
    logUnknownEvent(type);
    return;
  }
  if (!isJsonObject(op) || !loadedWorkspaceIds().includes(String(op.workspace_id))) return;
  const request = encodeMessage(ApplyRemoteOpRequestSchema, { opJson: JSON.stringify(op) });
  getBlockstoreService().apply_remote_op(request);
  scheduleRedraw();
}

forgetRecordsWithOrganization(() => {
  getBlockstoreService().forget();
  scheduleRedraw();
});

reconnectRegistry.register({
  name: 'blockstore:catchup',
  priority: 'deferred',
  fn: () => {
    const blocks = linkedBlocks();
    if (blocks) for (const workspaceId of loadedWorkspaceIds()) blocks.catchUp(workspaceId);
  },
});
