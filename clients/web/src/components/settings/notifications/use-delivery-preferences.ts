// The delivery preferences of one organisation. Changes are optimistic: one that could not be saved is rolled back.
import { useEffect, useRef, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { type Delivery, deliveryOf, withPreference } from '@/lib/notifications/delivery.ts';
import {
  listPreferencesConnect,
  type NotificationPreference,
  setPreferenceConnect,
} from '@/lib/notifications/preference-client.ts';

type Wanted = ReadonlyMap<string, Delivery>;

export function useDeliveryPreferences(orgSlug: string, onFailed: () => void) {
  const { data, error, refetch, setData } = useAsyncData(() => listPreferencesConnect(orgSlug), [orgSlug], {
    // Only what is missing: an answer from before a change would take the change back for a moment.
    renewal: { onReturn: true, onlyAfterFailure: true },
    onError: (failure) => console.error('Failed to load notification preferences:', failure),
  });
  /** The unsaved choices by source. */
  const [wanted, setWanted] = useState<Wanted>(new Map());
  const newest = useRef(wanted);
  const sending = useRef(new Set<string>());
  const failed = useRef(onFailed);
  useEffect(() => {
    failed.current = onFailed;
  });

  const want = (source: string, delivery: Delivery | undefined) => {
    const next = new Map(newest.current);
    if (delivery) next.set(source, delivery);
    else next.delete(source);
    newest.current = next;
    setWanted(next);
  };

  /** One request at a time for each source, or an older choice could arrive last. */
  const send = async (source: string) => {
    if (sending.current.has(source)) return;
    sending.current.add(source);
    for (let choice = newest.current.get(source); choice; choice = newest.current.get(source)) {
      let saved: NotificationPreference | undefined;
      try {
        saved = await setPreferenceConnect({ orgSlug, entityId: '', ...choice });
      } catch (failure) {
        console.error('Failed to save a notification preference:', failure);
      }
      const preference = saved;
      if (preference) setData((current) => current && withPreference(current, preference));
      // The user has chosen again meanwhile: that is sent next, whether this was saved or not.
      if (newest.current.get(source) !== choice) continue;
      want(source, undefined);
      if (!preference) failed.current();
    }
    sending.current.delete(source);
  };

  return {
    isLoaded: data !== undefined,
    hasFailed: error !== undefined,
    reload: refetch,
    deliveryOf: (source: string): Delivery => wanted.get(source) ?? deliveryOf(data ?? [], source),
    change: (delivery: Delivery) => {
      want(delivery.source, delivery);
      void send(delivery.source);
    },
  };
}
