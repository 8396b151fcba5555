// Whether push notifications are enabled, and which kinds the user wants. The kinds are stored on this machine.
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { restoredState } from '@/lib/layout/restored-state.ts';

export interface PushPreferences {
  podStatus: boolean;
  ticketAssigned: boolean;
  ticketUpdated: boolean;
  runnerOffline: boolean;
}

export interface PushNotificationState {
  permission: NotificationPermission;
  /**
   * A live browser object whose methods are needed later, for example to unsubscribe. JSON could
   * not bring it back, so it isn't stored.
   */
  subscription: PushSubscription | null;
  preferences: PushPreferences;
  /**
   * False until `usePushNotifications` has checked the platform; asking for permission and
   * subscribing are refused before that.
   */
  isSupported: boolean;
  isLoading: boolean;
  error: string | null;
  setPermission: (permission: NotificationPermission) => void;
  setSubscription: (subscription: PushSubscription | null) => void;
  /** Absent kinds stay unchanged. */
  setPreferences: (preferences: Partial<PushPreferences>) => void;
  setIsSupported: (isSupported: boolean) => void;
  setIsLoading: (isLoading: boolean) => void;
  setError: (error: string | null) => void;
}

export const usePushNotificationStore = create<PushNotificationState>()(
  persist(
    (set) => ({
      permission: 'default',
      subscription: null,
      preferences: { podStatus: true, ticketAssigned: true, ticketUpdated: true, runnerOffline: true },
      isSupported: false,
      isLoading: false,
      error: null,
      setPermission: (permission) => set({ permission }),
      setSubscription: (subscription) => set({ subscription }),
      // `set` merges only the top level of the state, so the kinds are merged here. Without the
      // spread, `{ podStatus: false }` would drop the other three.
      setPreferences: (changed) =>
        set(({ preferences }) => ({ preferences: { ...preferences, ...changed } })),
      setIsSupported: (isSupported) => set({ isSupported }),
      setIsLoading: (isLoading) => set({ isLoading }),
      setError: (error) => set({ error }),
    }),
    {
      name: 'corvantile-push-notifications',
      storage: createJSONStorage(() => window.localStorage),
      // Only the kinds outlive the page. Permission, support, loading and error start from the
      // defaults above at each load, since they describe the running browser and not a choice of
      // the user.
      partialize: ({ preferences }) => ({ preferences }),
      merge: restoredState,
    },
  ),
);
