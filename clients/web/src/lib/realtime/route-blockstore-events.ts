// Applies colleagues' operations on blocks to the loaded workspaces, and renders once for each burst.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { ApplyRemoteOpRequestSchema } from '@corvantile/schema/blockstore_state';
import type { KnownEvent } from '@corvantile/state/events/realtime-event.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { isJsonObject, type JsonObject } from '@corvantile/state/messages/json-text.ts';
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { runBetweenKeystrokes } from '@/lib/blocks/between-keystrokes.ts';
import { redrawBlocks } from '@/lib/blocks/block-subscriptions.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { flushPendingOps } from '@/lib/blocks/dispatch-ops.ts';
import { runPendingSaves } from '@/lib/blocks/pending-saves.ts';
import { readLastOpIds } from '@/lib/blocks/read-blocks.ts';
import { forgetRecordsWithOrganization } from '@/lib/workspace/organization-records.ts';
import { reconnectRegistry } from './reconnect-registry.ts';

const REDRAW_DELAY_MS = 100;
/** The changes of the current burst: texts and fields of these blocks, or with `isMore` the tree itself. */
let waiting: { changed: Set<string>; isMore: boolean } | undefined;

function drawBurst(): void {
  const burst = waiting;
  waiting = undefined;
  redrawBlocks(burst?.isMore ? undefined : burst?.changed);
}

/** Started by the first operation of a burst; all of them are rendered when the delay ends. */
function scheduleRedraw(changedBlock: string | undefined): void {
  if (!waiting) {
    waiting = { changed: new Set(), isMore: false };
    setTimeout(runBetweenKeystrokes, REDRAW_DELAY_MS, drawBurst);
  }
  if (changedBlock === undefined) waiting.isMore = true;
  else waiting.changed.add(changedBlock);
}

function blockChangedBy({ op, forward }: JsonObject): string | undefined {
  const id = op === 'updateBlock' && isJsonObject(forward) && !('type' in forward) ? forward.id : undefined;
  return typeof id === 'string' ? id : undefined;
}

export function handleBlockstoreEvent({ data: op }: KnownEvent<'blockstore:op'>): void {
  if (!isJsonObject(op) || !(String(op.workspace_id) in readLastOpIds())) return;
  const request = encodeMessage(ApplyRemoteOpRequestSchema, { opJson: JSON.stringify(op) });
  getBlockstoreService().apply_remote_op(request);
  scheduleRedraw(blockChangedBy(op));
}

forgetRecordsWithOrganization(() => {
  runPendingSaves();
  getBlockstoreService().forget();
  useBlockstoreStore.getState().actions.reset();
});

// Registered first, so that queued operations are sent before the log is fetched.
reconnectRegistry.register({
  name: 'blockstore:flush-pending',
  priority: 'deferred',
  fn: () => void flushPendingOps(),
});

/** The delay after the service could not be reached. */
const RETRY_MS = 10_000;
let retry: ReturnType<typeof setTimeout> | undefined;

/** Fetches missed operations. Retries, since blocks created by colleagues would be missing otherwise. */
function catchUp(): void {
  clearTimeout(retry);
  const { catchup } = useBlockstoreStore.getState().actions;
  for (const workspaceId of Object.keys(readLastOpIds())) {
    catchup(workspaceId).catch((failure) => {
      console.warn('Pages could not be brought up to date:', failure);
      if (!isServiceAway(failure)) return;
      clearTimeout(retry);
      retry = setTimeout(catchUp, RETRY_MS);
    });
  }
}

reconnectRegistry.register({ name: 'blockstore:catchup', priority: 'deferred', fn: catchUp });
