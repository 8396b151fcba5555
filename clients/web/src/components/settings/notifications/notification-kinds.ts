// The kinds of notifications. Their texts are keys under "settings.notifications"; a description's key ends in "Desc".
import type { PushPreferences } from '@/lib/notifications/push/push-store.ts';

export const PUSH_KINDS: readonly { id: string; flag: keyof PushPreferences }[] = [
  { id: 'pod-status', flag: 'podStatus' },
  { id: 'ticket-assigned', flag: 'ticketAssigned' },
  { id: 'ticket-updated', flag: 'ticketUpdated' },
  { id: 'runner-offline', flag: 'runnerOffline' },
];

export const NOTIFICATION_SOURCES = [
  { source: 'channel:message', text: 'channelMessage' },
  { source: 'channel:mention', text: 'channelMention' },
  { source: 'terminal:osc', text: 'terminalOsc' },
  { source: 'task:completed', text: 'taskCompleted' },
] as const;

const CHANNEL_LABELS: Readonly<Record<string, string>> = {
  toast: 'Toast',
  browser: 'Browser',
  apns: 'Push (Mobile)',
  email: 'Email',
};

/** A channel that this version doesn't know yet is shown by the service's own name. */
export function channelLabel(channel: string): string {
  return (Object.hasOwn(CHANNEL_LABELS, channel) && CHANNEL_LABELS[channel]) || channel;
}
