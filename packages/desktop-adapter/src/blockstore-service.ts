// The window's blocks, and the object through which block calls go. The core hears of every write.
import { ApplyRemoteOpRequestSchema } from '@corvantile/schema/blockstore_state';
import { BlockCache, type FetchOps, normalizedOp } from '@corvantile/state/blocks/block-cache.ts';
import { decodeMessage, type EncodedMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { ExternalBlockMethods } from './external-methods.ts';
import { forwardToCore, invoke } from './invoke.ts';
import { logger } from './window-logger.ts';

export class DesktopBlockstoreService extends ExternalBlockMethods {
  /** Live records, for hooks. Change them through the operations below. */
  cache = new BlockCache();

  /**
   * Begins anew, as for another organisation. Replies for the former one that arrive later are ignored. The core does
   * the same by itself.
   */
  forget({ keepWorkspaces = false } = {}): void {
    this.cache = new BlockCache(keepWorkspaces ? this.cache.workspaces : {});
  }

  /** An operation that arrived from the service. */
  apply_remote_op(request: EncodedMessage): void {
    const op = parseJsonObject(decodeMessage(ApplyRemoteOpRequestSchema, request).opJson);
    let forwarded = request;
    if (op) {
      try {
        const normalized = normalizedOp(op);
        if (typeof op.applied_at === 'number') {
          const opJson = JSON.stringify({ ...op, applied_at: normalized.applied_at });
          forwarded = encodeMessage(ApplyRemoteOpRequestSchema, { opJson });
        }
        this.cache.applyOp(normalized);
      } catch (failure) {
        logger.warn('blocks', `an operation could not be applied: ${String(failure)}`);
      }
    }
    forwardToCore('blockstoreApplyRemoteOp', forwarded);
  }

  /** An own batch and the service's answer to it. */
  project_local_ops(request: EncodedMessage): void {
    this.change('blockstoreProjectLocalOps', request, () => this.cache.projectLocalOps(request));
  }

  upsert_blocks(request: EncodedMessage): void {
    this.change('blockstoreUpsertBlocks', request, () => this.cache.upsertBlocks(request));
  }

  upsert_refs(request: EncodedMessage): void {
    this.change('blockstoreUpsertRefs', request, () => this.cache.upsertRefs(request));
  }

  upsert_workspace(request: EncodedMessage): void {
    this.change('blockstoreUpsertWorkspace', request, () => this.cache.upsertWorkspace(request));
  }

  replace_workspaces(request: EncodedMessage): void {
    this.change('blockstoreReplaceWorkspaces', request, () => this.cache.replaceWorkspaces(request));
  }

  /** The window's value changes at once. */
  async set_last_op_id(workspaceId: string, opId: number | bigint): Promise<void> {
    this.cache.setLastOpId(workspaceId, opId);
    await invoke('blockstoreSetLastOpId', workspaceId, Number(opId));
  }

  /**
   * Takes in the log of a workspace to its end and gives the number of operations; redraw once when it settles. The
   * core follows the log by itself.
   */
  catch_up(workspaceId: string, fetchOps: FetchOps): Promise<number> {
    return this.cache.catchUp(workspaceId, fetchOps);
  }

  /**
   * A malformed request changes nothing and is not passed on. Neither is one for which the change returns `false`,
   * since it was empty.
   */
  private change(method: string, request: EncodedMessage, change: () => unknown): void {
    try {
      if (change() === false) return;
    } catch (failure) {
      logger.warn('blocks', `${method}: ${String(failure)}`);
      return;
    }
    forwardToCore(method, request);
  }
}
