// State that the blocks screens share: the open workspace, the selection, the next block to focus and the open comment
// thread. The blocks themselves are in the cache; see `use-blocks.ts`.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import {
  catchUpOps,
  ensureDefaultWorkspace,
  getSubtree,
  listTypeDefs,
  listWorkspaces,
  orgOfWorkspace,
} from './block-client.ts';
import { redrawBlocks } from './block-subscriptions.ts';

interface Shared {
  /** The block that takes the focus when it is rendered next. */
  pendingFocusBlockID: string | null;
  /** In the order of selection. */
  selectedBlockIDs: readonly string[];
  activeWorkspaceId: string | null;
  /** The block whose comment thread is open. */
  activeCommentBlockID: string | null;
  loading: boolean;
  /** Why `loadWorkspaces` failed last. */
  error: string | null;
  /** Why there is no workspace to show. */
  workspaceFailure: string | null;
}

export interface BlockstoreState extends Shared {
  actions: {
    setActiveWorkspaceId(id: string | null): void;
    setActiveCommentBlockID(id: string | null): void;
    /** Never rejects. Resolves to the reason of a failure, which is kept in `error` as well, or to null. */
    loadWorkspaces(): Promise<string | null>;
    ensureDefaultWorkspace(): Promise<BlockWorkspace>;
    /** Loads a block with its descendants. */
    loadSubtree(workspaceId: string, rootId: string): Promise<void>;
    loadTypeDefs(workspaceId: string): Promise<void>;
    /** Applies what other users have changed since the last call. */
    catchup(workspaceId: string): Promise<void>;
    setLastOpId(workspaceId: string, id: number): void;
    requestFocus(blockId: string): void;
    clearPendingFocus(): void;
    toggleSelection(blockId: string): void;
    clearSelection(): void;
    reset(): void;
  };
}

const NOTHING: Shared = {
  pendingFocusBlockID: null,
  selectedBlockIDs: [],
  activeWorkspaceId: null,
  activeCommentBlockID: null,
  loading: false,
  error: null,
  workspaceFailure: null,
};

export const useBlockstoreStore = create<BlockstoreState>()((set, get) => ({
  ...NOTHING,
  actions: {
    setActiveWorkspaceId: (activeWorkspaceId) => set({ activeWorkspaceId }),
    setActiveCommentBlockID: (activeCommentBlockID) => set({ activeCommentBlockID }),

    async loadWorkspaces() {
      set({ loading: true, error: null });
      try {
        await listWorkspaces(currentOrgSlug());
        redrawBlocks();
        return null;
      } catch (failure) {
        const error = errorMessageOr(failure, 'Failed to load workspaces');
        set({ error });
        return error;
      } finally {
        set({ loading: false });
      }
    },

    async ensureDefaultWorkspace() {
      const workspace = await ensureDefaultWorkspace(currentOrgSlug());
      redrawBlocks();
      return workspace;
    },

    async loadSubtree(workspaceId, rootId) {
      await getSubtree(orgOfWorkspace(workspaceId), workspaceId, rootId);
      redrawBlocks();
    },

    async loadTypeDefs(workspaceId) {
      await listTypeDefs(orgOfWorkspace(workspaceId), workspaceId);
      redrawBlocks();
    },

    async catchup(workspaceId) {
      try {
        await catchUpOps(orgOfWorkspace(workspaceId), workspaceId);
      } finally {
        redrawBlocks();
      }
    },

    setLastOpId(workspaceId, id) {
      void getBlockstoreService().set_last_op_id(workspaceId, id);
      redrawBlocks();
    },

    requestFocus: (pendingFocusBlockID) => set({ pendingFocusBlockID }),
    clearPendingFocus() {
      if (get().pendingFocusBlockID !== null) set({ pendingFocusBlockID: null });
    },

    toggleSelection: (blockId) =>
      set(({ selectedBlockIDs: selected }) => ({
        selectedBlockIDs: selected.includes(blockId)
          ? selected.filter((id) => id !== blockId)
          : [...selected, blockId],
      })),
    clearSelection() {
      if (get().selectedBlockIDs.length > 0) set({ selectedBlockIDs: [] });
    },

    reset() {
      set(NOTHING);
      redrawBlocks();
    },
  },
}));
