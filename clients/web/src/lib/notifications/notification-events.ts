// A notification of the service as a toast in this window, as a system notification, or both.

import { dataOf, isKnownEvent, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { type ExternalToast, toast } from 'sonner';

export type { RealtimeEvent };

export interface NotificationOutlets {
  /** Opens the link of a notification. */
  router: { push: (link: string) => void };
  showBrowserNotification: (notification: { title: string; body: string; link: string }) => void;
}

/** The ids of the toasts on show, by subject. */
const shown = new Map<string, string>();

/**
 * Each notification of a channel or pod replaces the toast of the one before. A toast that is closing isn't reused, since the
 * user would not see the new text.
 */
function placeFor(subject: string): Pick<ExternalToast, 'id' | 'onAutoClose' | 'onDismiss'> {
  const id = shown.get(subject) ?? crypto.randomUUID();
  shown.set(subject, id);
  const leave = () => void shown.delete(subject);
  return { id, onAutoClose: leave, onDismiss: leave };
}

/** With both channels enabled, a visible window shows a toast and a hidden one a system notification. */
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
