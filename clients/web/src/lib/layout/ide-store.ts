// The layout of this window: the active activity, and which panels are open and how large they are.
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { type ActivityId, isActivityId } from './activities.ts';
import { readAgainAfterCrash, resolvePersistStorage } from './persist-storage.ts';
import { restoredState } from './restored-state.ts';

export { ACTIVITIES, type ActivityId } from './activities.ts';

export type BottomPanelTab = 'channels' | 'activity' | 'autopilot' | 'delivery' | 'info';

/**
 * The part of the state that outlives a restart. A new field also needs a default in the store and
 * a line in `partialize`; layouts stored before it existed then get that default.
 */
interface StoredLayout {
  activeActivity: ActivityId;
  sidebarOpen: boolean;
  /** In pixels, like the height. The panels apply their own limits. */
  sidebarWidth: number;
  bottomPanelOpen: boolean;
  bottomPanelHeight: number;
  bottomPanelTab: BottomPanelTab;
}

/**
 * The stored layout plus what belongs to the running window only. The mobile flags aren't stored,
 * so a new window starts with these overlays closed.
 */
export interface IDEState extends StoredLayout {
  mobileDrawerOpen: boolean;
  mobileMoreMenuOpen: boolean;
  mobileSidebarOpen: boolean;
  /** The stored layout has been restored. */
  _hasHydrated: boolean;
  setActiveActivity: (activity: ActivityId) => void;
  setSidebarOpen: (open: boolean) => void;
  /**
   * Takes the width as given, without limits.
   */
  setSidebarWidth: (width: number) => void;
  toggleSidebar: () => void;
  setBottomPanelOpen: (open: boolean) => void;
  setBottomPanelHeight: (height: number) => void;
  setBottomPanelTab: (tab: BottomPanelTab) => void;
  toggleBottomPanel: () => void;
  setMobileDrawerOpen: (open: boolean) => void;
  setMobileMoreMenuOpen: (open: boolean) => void;
  setMobileSidebarOpen: (open: boolean) => void;
  setHasHydrated: (hydrated: boolean) => void;
}

/**
 * Both the store and the second read after a crash use this name, and they must agree. Under
 * another name the layouts stored so far would no longer be found.
 */
const STORED_AS = 'corvantile-ide';

/**
 * Creating the store already reads the storage and passes the result through `merge`, so importing
 * this module is enough to restore the layout.
 */
export const useIDEStore = create<IDEState>()(
  persist(
    (set) => ({
      activeActivity: 'workspace',
      sidebarOpen: true,
      sidebarWidth: 280,
      bottomPanelOpen: false,
      bottomPanelHeight: 200,
      bottomPanelTab: 'channels',
      mobileDrawerOpen: false,
      mobileMoreMenuOpen: false,
      mobileSidebarOpen: false,
      // The storage is synchronous: by the time this can be read, the layout has been read or could not be.
      _hasHydrated: true,
      // `set` is wrapped by `persist`: each change made through these setters also writes the
      // fields chosen by `partialize`.
      setActiveActivity: (activeActivity) => set({ activeActivity }),
      setSidebarOpen: (sidebarOpen) => set({ sidebarOpen }),
      setSidebarWidth: (sidebarWidth) => set({ sidebarWidth }),
      toggleSidebar: () => set((state) => ({ sidebarOpen: !state.sidebarOpen })),
      setBottomPanelOpen: (bottomPanelOpen) => set({ bottomPanelOpen }),
      setBottomPanelHeight: (bottomPanelHeight) => set({ bottomPanelHeight }),
      setBottomPanelTab: (bottomPanelTab) => set({ bottomPanelTab }),
      toggleBottomPanel: () => set((state) => ({ bottomPanelOpen: !state.bottomPanelOpen })),
      setMobileDrawerOpen: (mobileDrawerOpen) => set({ mobileDrawerOpen }),
      setMobileMoreMenuOpen: (mobileMoreMenuOpen) => set({ mobileMoreMenuOpen }),
      setMobileSidebarOpen: (mobileSidebarOpen) => set({ mobileSidebarOpen }),
      setHasHydrated: (_hasHydrated) => set({ _hasHydrated }),
    }),
    {
      name: STORED_AS,
      storage: createJSONStorage(resolvePersistStorage),
      partialize: (state): StoredLayout => ({
        activeActivity: state.activeActivity,
        sidebarOpen: state.sidebarOpen,
        sidebarWidth: state.sidebarWidth,
        bottomPanelOpen: state.bottomPanelOpen,
        bottomPanelHeight: state.bottomPanelHeight,
        bottomPanelTab: state.bottomPanelTab,
      }),
      // `restoredState` compares only types, so any string would pass as an activity. A stored
      // 'unknown' with a width of 333 therefore becomes 'workspace' here, while the width is kept.
      merge(stored, today) {
        const layout = restoredState(stored, today);
        return isActivityId(layout.activeActivity)
          ? layout
          : { ...layout, activeActivity: today.activeActivity };
      },
      // The inner function runs when the restore has ended. After a failure the store simply still
      // has its defaults, so a warning is enough.
      onRehydrateStorage: () => (_layout, error) => {
        if (error)
          console.warn('The stored layout is unreadable; this window starts with the default one:', error);
      },
    },
  ),
);

// Not awaited, so that loading this module doesn't wait for the recovery.
void readAgainAfterCrash(STORED_AS, useIDEStore);
