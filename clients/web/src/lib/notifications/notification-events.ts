// A notification of the service as a toast in this window, as a system notification, or both.

import { dataOf, isKnownEvent, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { type ExternalToast, toast } from 'sonner';

export type { RealtimeEvent };

export interface NotificationOutlets {
  /** Opens a notification's link; it decides where the link leads. */
  router: { push: (link: string) => void };
  showBrowserNotification: (notification: { title: string; body: string; link: string }) => void;
}

/** The toasts on view, by what they are about. */
const onView = new Map<string, string>();

/**
 * However much comes from one channel or pod, the newest takes the place of the last. One that is on its way out takes
 * nothing more: nobody would see it.
 */
function placeFor(subject: string): Pick<ExternalToast, 'id' | 'onAutoClose' | 'onDismiss'> {
  const id = onView.get(subject) ?? crypto.randomUUID();
  onView.set(subject, id);
  const leave = () => void onView.delete(subject);
  return { id, onAutoClose: leave, onDismiss: leave };
}

/** Who wants both ways gets the toast in a window that is visible, else the system notification. */
export function handleNotificationEvent(event: RealtimeEvent, outlets: NotificationOutlets): void {
  if (!isKnownEvent(event) || event.type !== 'notification') return;
  const { title, body, link, priority, channels } = dataOf(event);
  const wantsToast = channels.toast === true;
  const wantsBrowser = channels.browser === true;
  const visible = document.visibilityState === 'visible';

  if (wantsToast && (!wantsBrowser || visible)) {
    const action = link ? { label: '→', onClick: () => outlets.router.push(link) } : undefined;
    const options = { ...placeFor(`${priority} ${link || title}`), description: body, action };
    if (priority === 'high') toast.warning(title, { ...options, duration: 8000 });
    else toast.info(title, { ...options, duration: 4000 });
  }
  if (wantsBrowser && (!wantsToast || !visible)) outlets.showBrowserNotification({ title, body, link });
}
