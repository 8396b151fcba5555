// The users' notification preferences, and the one function that notifies them.
import type { Backend } from '../backend.ts';
import type { Store, StoredRecord } from '../frame/store.ts';

export type NotificationSource = 'channel:message' | 'channel:mention' | 'terminal:osc' | 'task:completed';

export interface NotificationPreferenceRecord extends StoredRecord {
  userId: bigint;
  orgId: bigint;
  source: string;
  /** The one channel, pod, … that it is limited to; empty for the whole organisation. */
  entityId: string;
  isMuted: boolean;
  channels: Record<string, boolean>;
}

export interface Notice {
  source: NotificationSource;
  /** What it is about, for users who have muted just that. */
  entityId?: string;
  title: string;
  body: string;
  /** A path within the organisation, such as "/channels?id=7". */
  link?: string;
  priority?: 'high' | 'normal';
}

const DEFAULT_DELIVERY: Readonly<Record<string, boolean>> = { toast: true, browser: true };

export const notificationPreferences = (store: Store) =>
  store.collection<NotificationPreferenceRecord>('notification_preferences');

/** Notifies these users, each by the channels of their preferences, or not at all. */
export function notify(
  { store, events }: Pick<Backend, 'store' | 'events'>,
  orgId: bigint,
  userIds: Iterable<bigint>,
  { source, entityId = '', title, body, link = '', priority = 'normal' }: Notice,
): void {
  for (const userId of userIds) {
    const own = notificationPreferences(store).filter(
      (preference) =>
        preference.userId === userId && preference.orgId === orgId && preference.source === source,
    );
    const preference =
      own.find((candidate) => entityId && candidate.entityId === entityId) ??
      own.find((candidate) => !candidate.entityId);
    if (preference?.isMuted) continue;
    const channels = preference?.channels ?? DEFAULT_DELIVERY;
    if (!Object.values(channels).includes(true)) continue;
    events.publish(orgId, 'notification', { title, body, link, priority, channels: { ...channels } }, [
      userId,
    ]);
  }
}
