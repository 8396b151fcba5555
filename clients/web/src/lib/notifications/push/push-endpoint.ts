// Registers the push subscription at the server of this page. Push works without it, so a failure is only logged.
import type { PushPreferences } from './push-store.ts';

async function send(method: 'POST' | 'PUT', path: string, body: unknown, failed: string): Promise<void> {
  try {
    await fetch(`/api/push/${path}`, {
      method,
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
  } catch (error) {
    console.error(`[Push] Failed to ${failed}:`, error);
  }
}

export function sendSubscriptionToServer(subscription: PushSubscription): Promise<void> {
  return send('POST', 'subscribe', subscription, 'send subscription to server');
}

export function removeSubscriptionFromServer({ endpoint }: PushSubscription): Promise<void> {
  return send('POST', 'unsubscribe', { endpoint }, 'remove subscription from server');
}

export function updatePreferencesOnServer(
  { endpoint }: PushSubscription,
  preferences: PushPreferences,
): Promise<void> {
  return send('PUT', 'preferences', { endpoint, preferences }, 'update preferences on server');
}
