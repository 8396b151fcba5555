// A notification of the service as a toast in this window, as a system notification, or both.

import { NotificationPayloadEventDataSchema } from '@corvantile/schema/events';
import { toast } from 'sonner';
import { decodeEventData, type RealtimeEvent } from '@/lib/realtime/event-subscriptions.ts';

export type { RealtimeEvent };

export interface NotificationOutlets {
  /** Opens a notification's link; it decides where the link leads. */
  router: { push: (link: string) => void };
  showBrowserNotification: (notification: { title: string; body: string; link: string }) => void;
}

/** Who wants both ways gets the toast in a window that is visible, else the system notification. */
export function handleNotificationEvent(event: RealtimeEvent, outlets: NotificationOutlets): void {
  if (event.type !== 'notification') return;
  const notification = decodeEventData(NotificationPayloadEventDataSchema, event.data);
  const { title, body, link, channels } = notification;
  const wantsToast = channels.toast === true;
  const wantsBrowser = channels.browser === true;
  const visible = document.visibilityState === 'visible';

  if (wantsToast && (!wantsBrowser || visible)) {
    const action = link ? { label: '→', onClick: () => outlets.router.push(link) } : undefined;
    if (notification.priority === 'high') toast.warning(title, { description: body, duration: 8000, action });
    else toast.info(title, { description: body, duration: 4000, action });
  }
  if (wantsBrowser && (!wantsToast || !visible)) outlets.showBrowserNotification({ title, body, link });
}
