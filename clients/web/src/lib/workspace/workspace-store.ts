// Which pods are open as panes in this window, how the panes are arranged and which one has the focus.
// The primary window finds its layout again after a restart.

import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { endWriting } from '@/lib/focus/writing.ts';
import { readAgainAfterCrash, resolvePersistStorage } from '@/lib/layout/persist-storage.ts';
import { restoredState } from '@/lib/layout/restored-state.ts';
import {
  addPaneToTree,
  findLeafByPaneId,
  generateNodeId,
  generatePaneId,
  removeLeaf,
  type SplitDirection,
  type SplitLeaf,
  type SplitTreeNode,
  splitLeafInTree,
  updateSizes,
} from './split-tree.ts';
import { readActivePane, readPanes, readSplitTree } from './stored-layout.ts';

export interface WorkspacePane {
  id: string;
  podKey: string;
}

interface WorkspaceLayout {
  /** In the order in which they were opened. */
  panes: WorkspacePane[];
  activePane: string | null;
  splitTree: SplitTreeNode | null;
  /** The pane that a narrow window shows, by its position in `panes`. */
  mobileActiveIndex: number;
  terminalFontSize: number;
}

export interface WorkspaceState extends WorkspaceLayout {
  _hasHydrated: boolean;
  /**
   * The pane that the user has chosen to type into. Each choice makes a new object, so that the pane takes the focus again.
   * Null when the pod of the active pane has ended and another pane became active: what is being typed then was meant for
   * the former one.
   */
  focusRequest: { readonly paneId: string } | null;
  /** Opens the pod, or focuses the pane that shows it already; gives the pane's id. */
  addPane(podKey: string): string;
  /** When the user closes the pane; the next active pane takes the focus. */
  removePane(paneId: string): void;
  /** When the pod has ended. The next active pane does not take the focus. */
  removePaneByPodKey(podKey: string): void;
  setActivePane(paneId: string | null): void;
  splitPane(paneId: string, direction: SplitDirection, podKey: string): void;
  updateSplitSizes(splitId: string, sizes: number[]): void;
  setMobileActiveIndex(index: number): void;
  clearAllPanes(): void;
  getPaneByPodKey(podKey: string): WorkspacePane | undefined;
  setHasHydrated(hydrated: boolean): void;

  // For callers outside this repository:
  closePaneFromTree(paneId: string): void;
  setTerminalFontSize(size: number): void;
}

const MIN_FONT_SIZE = 10;
const MAX_FONT_SIZE = 24;

const EMPTY: Omit<WorkspaceLayout, 'terminalFontSize'> = {
  panes: [],
  activePane: null,
  splitTree: null,
  mobileActiveIndex: 0,
};

const newLeafFor = (pane: WorkspacePane): SplitLeaf => ({
  type: 'leaf',
  id: generateNodeId(),
  paneId: pane.id,
});

const focusRequestFor = (paneId: string | null) => (paneId === null ? null : { paneId });
/** For a pane that the user asks for. */
function withFocus(paneId: string | null) {
  endWriting();
  return { activePane: paneId, focusRequest: focusRequestFor(paneId) };
}

/** The layout after a pane was opened behind the others. */
function withNewPane(layout: WorkspaceLayout, pane: WorkspacePane, splitTree: SplitTreeNode) {
  return {
    panes: [...layout.panes, pane],
    ...withFocus(pane.id),
    mobileActiveIndex: layout.panes.length,
    splitTree,
  };
}

/** The layout without a pane. Active is then the pane that was opened first, not a neighbour. */
function withoutPane(layout: WorkspaceLayout, paneId: string) {
  const position = layout.panes.findIndex((pane) => pane.id === paneId);
  const wasActive = layout.activePane === paneId;
  const panes = layout.panes.filter((pane) => pane.id !== paneId);
  const leaf = layout.splitTree ? findLeafByPaneId(layout.splitTree, paneId) : undefined;
  const before = position >= 0 && position < layout.mobileActiveIndex ? 1 : 0;
  const index = wasActive ? 0 : layout.mobileActiveIndex - before;
  return {
    panes,
    splitTree: layout.splitTree && leaf ? removeLeaf(layout.splitTree, leaf.id) : layout.splitTree,
    mobileActiveIndex: Math.max(0, Math.min(index, panes.length - 1)),
    activePane: wasActive ? (panes[0]?.id ?? null) : layout.activePane,
  };
}

const STORED_AS = 'corvantile-workspace';

/** The panes that were open when this window began. */
export const restoredPanes = new Set<string>();

export const useWorkspaceStore = create<WorkspaceState>()(
  persist(
    (set, get) => ({
      ...EMPTY,
      terminalFontSize: 14,
      // The storage is synchronous: by the time this can be read, the layout has been read or could not be.
      _hasHydrated: true,
      focusRequest: null,

      addPane(podKey) {
        const state = get();
        const position = state.panes.findIndex((pane) => pane.podKey === podKey);
        const open = state.panes[position];
        if (open) {
          set({ ...withFocus(open.id), mobileActiveIndex: position });
          return open.id;
        }
        const pane = { id: generatePaneId(), podKey };
        const leaf = newLeafFor(pane);
        // A stored tree without panes would show panels that can't be closed: begin a new tree.
        const tree = state.panes.length > 0 ? state.splitTree : null;
        set(withNewPane(state, pane, tree ? addPaneToTree(tree, leaf, state.activePane) : leaf));
        return pane.id;
      },
      removePane: (paneId) =>
        set((state) => {
          if (!state.panes.some((pane) => pane.id === paneId)) return state;
          const layout = withoutPane(state, paneId);
          // Also when an inactive pane was closed: the focus was on its button.
          return { ...layout, focusRequest: focusRequestFor(layout.activePane) };
        }),
      closePaneFromTree: (paneId) => get().removePane(paneId),
      removePaneByPodKey(podKey) {
        const pane = get().getPaneByPodKey(podKey);
        if (!pane) return;
        set((state) => ({
          ...withoutPane(state, pane.id),
          focusRequest: state.activePane === pane.id ? null : state.focusRequest,
        }));
      },
      setActivePane: (paneId) =>
        set((state) => ({
          ...withFocus(paneId),
          mobileActiveIndex: Math.max(
            0,
            state.panes.findIndex((pane) => pane.id === paneId),
          ),
        })),
      splitPane(paneId, direction, podKey) {
        const state = get();
        const leaf = state.splitTree ? findLeafByPaneId(state.splitTree, paneId) : undefined;
        if (!state.splitTree || !leaf) return;
        const pane = { id: generatePaneId(), podKey };
        set(withNewPane(state, pane, splitLeafInTree(state.splitTree, leaf, newLeafFor(pane), direction)));
      },
      updateSplitSizes: (splitId, sizes) =>
        set((state) => (state.splitTree ? { splitTree: updateSizes(state.splitTree, splitId, sizes) } : {})),
      setMobileActiveIndex(index) {
        const pane = get().panes[index];
        if (pane) set({ mobileActiveIndex: index, ...withFocus(pane.id) });
      },
      setTerminalFontSize: (size) =>
        set({ terminalFontSize: Math.min(MAX_FONT_SIZE, Math.max(MIN_FONT_SIZE, size)) }),
      clearAllPanes: () => set({ ...EMPTY, focusRequest: null }),
      getPaneByPodKey: (podKey) => get().panes.find((pane) => pane.podKey === podKey),
      setHasHydrated: (hydrated) => set({ _hasHydrated: hydrated }),
    }),
    {
      name: STORED_AS,
      version: 4,
      storage: createJSONStorage(resolvePersistStorage),
      partialize: ({ panes, activePane, splitTree, mobileActiveIndex, terminalFontSize }) => ({
        panes,
        activePane,
        splitTree,
        mobileActiveIndex,
        terminalFontSize,
      }),
      // Layouts of other versions are not carried over.
      migrate: () => ({}) as WorkspaceLayout,
      merge(stored, current) {
        const layout = restoredState(stored, current);
        const panes = readPanes(layout.panes);
        for (const { id } of panes) restoredPanes.add(id);
        const activePane = readActivePane(layout.activePane, panes);
        const splitTree = readSplitTree(layout.splitTree, panes);
        return { ...layout, panes, activePane, splitTree, focusRequest: focusRequestFor(activePane) };
      },
    },
  ),
);

void readAgainAfterCrash(STORED_AS, useWorkspaceStore);
