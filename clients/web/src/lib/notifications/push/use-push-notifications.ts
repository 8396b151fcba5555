// Push notifications: whether the platform supports them, and switching them on and off.
import { useLayoutEffect } from 'react';
import {
  removeSubscriptionFromServer,
  sendSubscriptionToServer,
  updatePreferencesOnServer,
} from './push-endpoint.ts';
import { urlBase64ToUint8Array, VAPID_PUBLIC_KEY } from './push-key.ts';
import { type PushPreferences, usePushNotificationStore } from './push-store.ts';

const NOT_SUPPORTED = 'Push notifications are not supported';

/**
 * All three are needed: the worker receives a push, the push manager makes the subscription, and
 * the notification API holds the permission.
 */
function checkSupport(): boolean {
  return 'serviceWorker' in navigator && 'PushManager' in window && 'Notification' in window;
}

/** Runs an operation and keeps its loading state and the text of its failure. */
async function track<Result>(fallback: string, failed: Result, work: () => Promise<Result>): Promise<Result> {
  // The operations live outside React and read the store directly, so they keep their identity
  // between renders and see the state at the time of the call.
  const { setIsLoading, setError } = usePushNotificationStore.getState();
  setIsLoading(true);
  setError(null);
  try {
    // The `await` matters: with a bare `return`, a rejection would pass by the `catch`, and
    // loading would end before the work does.
    return await work();
  } catch (error) {
    // Something thrown that isn't an `Error`, or has an empty message, gives the fallback text.
    // The caller gets `failed` instead of a rejection.
    setError((error instanceof Error && error.message) || fallback);
    return failed;
  } finally {
    setIsLoading(false);
  }
}

async function requestPermission(): Promise<boolean> {
  const { isSupported, setError, setPermission } = usePushNotificationStore.getState();
  if (!isSupported) {
    setError(NOT_SUPPORTED);
    return false;
  }
  return track('Failed to request permission', false, async () => {
    const answer = await Notification.requestPermission();
    setPermission(answer);
    // This text stays, because `track` clears the error before the work and sets it only when
    // something is thrown. A prompt closed without an answer gives `default` and counts as denied
    // too.
    if (answer !== 'granted') setError('Permission denied');
    return answer === 'granted';
  });
}

/**
 * Needs a granted permission in the store, so `requestPermission` comes first. Without support,
 * permission or key it gives null and leaves `error` as it was.
 */
async function subscribe(): Promise<PushSubscription | null> {
  const { isSupported, permission, setSubscription } = usePushNotificationStore.getState();
  if (!isSupported || permission !== 'granted') return null;
  if (!VAPID_PUBLIC_KEY) {
    console.warn('[Push] VAPID public key not configured');
    return null;
  }
  return track<PushSubscription | null>('Failed to subscribe', null, async () => {
    // `ready` waits for an active worker, so one must be registered for this page elsewhere.
    const { pushManager } = await navigator.serviceWorker.ready;
    const existing = await pushManager.getSubscription();
    const subscription =
      existing ??
      (await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: urlBase64ToUint8Array(VAPID_PUBLIC_KEY),
      }));
    setSubscription(subscription);
    // Only a new subscription is sent. One that the browser still had is just put back into the
    // store, which doesn't keep it across loads.
    if (!existing) await sendSubscriptionToServer(subscription);
    return subscription;
  });
}

async function unsubscribe(): Promise<boolean> {
  const { subscription, setSubscription } = usePushNotificationStore.getState();
  if (!subscription) return true;
  // The browser comes first: if it throws, the store and the server keep the subscription. The
  // server call logs its own failures, so they don't turn the result into false.
  return track('Failed to unsubscribe', false, async () => {
    await subscription.unsubscribe();
    setSubscription(null);
    await removeSubscriptionFromServer(subscription);
    return true;
  });
}

async function updatePreferences(changed: Partial<PushPreferences>): Promise<void> {
  usePushNotificationStore.getState().setPreferences(changed);
  // Read again after the change, since `set` replaces the state object and an earlier one would
  // still hold the old kinds. The server gets all kinds, not just the changed ones.
  const { subscription, preferences } = usePushNotificationStore.getState();
  if (subscription) await updatePreferencesOnServer(subscription, preferences);
}

export function usePushNotifications() {
  const { permission, subscription, preferences, isSupported, isLoading, error } = usePushNotificationStore();

  // Before the first paint, or "not supported" would flash up on a platform that supports them.
  useLayoutEffect(() => {
    const { setIsSupported, setPermission } = usePushNotificationStore.getState();
    const hasPush = checkSupport();
    setIsSupported(hasPush);
    if (hasPush) setPermission(Notification.permission);
  }, []);

  return {
    permission,
    subscription,
    preferences,
    isSupported,
    isLoading,
    error,
    requestPermission,
    subscribe,
    unsubscribe,
    updatePreferences,
  };
}
