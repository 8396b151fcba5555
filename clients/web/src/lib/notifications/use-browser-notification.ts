// System notifications: support, permission, and showing one. Nothing here throws.

import { useCallback, useEffect, useRef, useState } from 'react';

export interface BrowserNotificationOptions {
  title: string;
  body: string;
  icon?: string;
  /** Notifications with the same tag replace each other. */
  tag?: string;
  data?: Record<string, unknown>;
  /** Called after a click has focused the window. Not for notifications shown by a service worker. */
  onClick?: () => void;
}

export type BrowserNotificationPermission = NotificationPermission | 'unsupported';

const ICON = '/icons/icon.svg';
const CLOSE_AFTER_MS = 5000;

const hasNotifications = () => 'Notification' in window;
const hasPushWorkers = () => 'serviceWorker' in navigator && 'PushManager' in window;

/**
 * Where only push workers exist, the permission can't be read and counts as `default`, which
 * `showNotification` treats as not granted.
 */
function readPermission(): BrowserNotificationPermission {
  if (hasNotifications()) return Notification.permission;
  return hasPushWorkers() ? 'default' : 'unsupported';
}

/**
 * Gives false instead of throwing, so that `showNotification` can try the direct way next.
 */
export async function showNotificationViaSW(
  registration: ServiceWorkerRegistration,
  options: BrowserNotificationOptions,
): Promise<boolean> {
  // The default tag contains the time, so untagged notifications don't replace each other. Below,
  // `url` comes after the caller's `data` and wins over a `url` in it.
  const { title, body, icon = ICON, tag = `notification-${Date.now()}`, data } = options;
  try {
    await registration.showNotification(title, {
      body,
      icon,
      badge: ICON,
      tag,
      data: { ...data, url: window.location.href },
      silent: false,
    });
    console.info('[BrowserNotification] Shown via Service Worker');
    return true;
  } catch (error) {
    console.warn('[BrowserNotification] SW notification failed:', error);
    return false;
  }
}

/**
 * Some mobile browsers have the `Notification` class but throw when it is constructed, since they
 * show notifications only through a worker. The result is false then.
 */
export function showNotificationDirect(options: BrowserNotificationOptions): boolean {
  const { title, body, icon = ICON, tag, data, onClick } = options;
  try {
    const notification = new Notification(title, { body, icon, tag, data, requireInteraction: false });
    if (onClick) {
      notification.onclick = (event) => {
        event.preventDefault();
        window.focus();
        onClick();
        notification.close();
      };
    }
    // After a click the notification may be closed already; closing it again has no effect. Those
    // shown by a worker get no such timer.
    setTimeout(() => notification.close(), CLOSE_AFTER_MS);
    console.info('[BrowserNotification] Shown via Notification API');
    return true;
  } catch (error) {
    console.warn('[BrowserNotification] Direct notification failed:', error);
    return false;
  }
}

export interface BrowserNotifications {
  permission: BrowserNotificationPermission;
  isSupported: boolean;
  /** Gives whether notifications are allowed afterwards. */
  requestPermission: () => Promise<boolean>;
  /** Gives whether it was shown. */
  showNotification: (options: BrowserNotificationOptions) => Promise<boolean>;
}

export function useBrowserNotification(): BrowserNotifications {
  const [isSupported] = useState(() => hasNotifications() || hasPushWorkers());
  const [permission, setPermission] = useState(readPermission);
  // A ref and not state: the arrival of the worker needs no new render, and `showNotification`
  // finds it at the time of the call.
  const worker = useRef<ServiceWorkerRegistration | undefined>(undefined);

  // The user can change the permission in the browser's settings, which triggers no render here.
  // It is read again whenever the page is hidden or shown.
  useEffect(() => {
    const readAgain = () => setPermission(readPermission());
    document.addEventListener('visibilitychange', readAgain);
    return () => document.removeEventListener('visibilitychange', readAgain);
  }, []);

  useEffect(() => {
    if (!hasPushWorkers()) return;
    // Without a worker this never settles; notifications are then shown directly.
    navigator.serviceWorker.ready.then(
      (registration) => {
        worker.current = registration;
      },
      (error: unknown) => console.warn('[BrowserNotification] No service worker:', error),
    );
  }, []);

  const requestPermission = useCallback(async () => {
    if (!isSupported) {
      console.warn('[BrowserNotification] Notifications not supported');
      return false;
    }
    // A permission already given is answered without a prompt. The live value is used, as the
    // state may be older.
    if (readPermission() === 'granted') return true;
    if (!hasNotifications()) {
      console.warn('[BrowserNotification] Cannot request permission without Notification API');
      return false;
    }
    try {
      // Keeps the answer in the state, so that components showing `permission` render again. A
      // refused or dismissed prompt gives false.
      const answer = await Notification.requestPermission();
      setPermission(answer);
      return answer === 'granted';
    } catch (error) {
      console.warn('[BrowserNotification] Failed to request permission:', error);
      return false;
    }
  }, [isSupported]);

  const showNotification = useCallback(
    async (options: BrowserNotificationOptions) => {
      if (!isSupported) {
        console.warn('[BrowserNotification] Notifications not supported');
        return false;
      }
      // Reads the browser's value and not the `permission` state. A caller that awaits
      // `requestPermission` and then uses the `showNotification` of the same render would
      // otherwise still see the old value, for example `default`.
      const allowed = readPermission();
      if (allowed !== 'granted') {
        console.warn('[BrowserNotification] Permission not granted:', allowed);
        return false;
      }
      // The worker is tried first. If there is none yet, or it fails, the notification is shown
      // directly, so at most one of the two ways succeeds. `onClick` has an effect only in the
      // direct way.
      if (worker.current && (await showNotificationViaSW(worker.current, options))) return true;
      return hasNotifications() && showNotificationDirect(options);
    },
    [isSupported],
  );

  return { permission, isSupported, requestPermission, showNotification };
}
