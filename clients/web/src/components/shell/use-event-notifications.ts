// Turns notification events into toasts and system notifications. Only one window does so.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, isKnownEvent, type KnownEvent } from '@corvantile/state/events/realtime-event.ts';
import { useCallback, useEffect, useState } from 'react';
import { isReadElsewhere } from '@/lib/channels/read-elsewhere.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { handleNotificationEvent, type RealtimeEvent } from '@/lib/notifications/notification-events.ts';
import { useBrowserNotification } from '@/lib/notifications/use-browser-notification.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { onPrimaryWindowChanged, queryIsPrimaryWindow } from '@/lib/window/windowing.ts';
import { notificationRoute } from './notification-route.ts';

/**
 * Hands the realtime provider a handler only in the primary window, and asks again who that is
 * whenever it changes. In the handler an event must be a known notification, and its channel must
 * not be on view; then `handleNotificationEvent` gets it, with one function to open links and one
 * to show system notifications. Both lead to the route for the organisation that was current when
 * the event arrived. The request for permission runs apart from this, in owning and other windows
 * alike.
 */
const PERMISSION_DELAY_MS = 3000;

function useIsNotificationOwner(): boolean {
  // The seed serves until the query answers; without one the window starts as the owner.
  const [isOwner, setIsOwner] = useState(() => window.desktopApi?.ownsNotificationsSeed ?? true);
  useEffect(() => {
    // Keeps an answer that comes after unmounting from setting the state.
    let wanted = true;
    const ask = () => {
      void queryIsPrimaryWindow().then((isPrimary) => wanted && setIsOwner(isPrimary));
    };
    ask();
    const end = onPrimaryWindowChanged(ask);
    return () => {
      wanted = false;
      end();
    };
  }, []);
  return isOwner;
}

/** Whether the user is looking at the notification's channel, in any window, and so sees its messages anyway. */
async function isOnView(event: KnownEvent<'notification'>): Promise<boolean> {
  const { link } = dataOf(event);
  // A link ending in '/channels/42' gives 42. A link of another form gives NaN, which counts as
  // not on view, just like 0.
  const channelId = Number(/\/channels\/(\d+)$/.exec(link)?.[1]);
  if (!channelId) return false;
  const isHere = document.hasFocus() && channelId === getChannelState().cache.currentChannelId;
  return isHere || isReadElsewhere(channelId);
}

/** The handler for the realtime provider; undefined in windows that show no notifications. */
export function useEventNotifications(signedIn: boolean): ((event: RealtimeEvent) => void) | undefined {
  const router = useRouter();
  const { permission, requestPermission, showNotification } = useBrowserNotification();
  const isNotificationOwner = useIsNotificationOwner();

  useEffect(() => {
    // A permission already granted or denied is not asked for again. Signing out within the delay
    // cancels the request.
    if (!signedIn || permission !== 'default') return;
    const timer = setTimeout(() => void requestPermission(), PERMISSION_DELAY_MS);
    return () => clearTimeout(timer);
  }, [signedIn, permission, requestPermission]);

  const onEvent = useCallback(
    async (event: RealtimeEvent) => {
      if (!isKnownEvent(event) || event.type !== 'notification') return;
      // Another organisation may be the current one when the user clicks the notification.
      const slug = currentOrgSlug();
      // The slug is read before this wait, during which the current organisation can change.
      if (await isOnView(event)) return;
      const openLink = (link: string) => {
        if (slug) router.push(notificationRoute(link, slug));
      };
      handleNotificationEvent(event, {
        router: { push: openLink },
        showBrowserNotification: ({ title, body, link }) =>
          showNotification({
            title,
            body,
            tag: `notif-${link || title}`,
            onClick: link ? () => openLink(link) : undefined,
          }),
      });
    },
    [router, showNotification],
  );
  return isNotificationOwner ? onEvent : undefined;
}
