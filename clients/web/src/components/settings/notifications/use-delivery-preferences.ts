// The delivery preferences of one organisation. Changes are optimistic: one that could not be saved is rolled back.
import { useEffect, useRef, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import {
  changeSince,
  type Delivery,
  type DeliveryChange,
  deliveryOf,
  withChange,
  withPreference,
} from '@/lib/notifications/delivery.ts';
import {
  listPreferencesConnect,
  type NotificationPreference,
  setPreferenceConnect,
} from '@/lib/notifications/preference-client.ts';

type Changes = ReadonlyMap<string, DeliveryChange>;

const NO_CHANGE: DeliveryChange = { channels: {} };

export function useDeliveryPreferences(orgSlug: string, onFailed: () => void) {
  const { data, error, refetch, setData } = useAsyncData(() => listPreferencesConnect(orgSlug), [orgSlug], {
    keepPreviousData: true,
    renewal: { onReturn: true },
    onError: (failure) => console.error('Failed to load notification preferences:', failure),
  });
  /** The unsaved changes by source. */
  const [changes, setChanges] = useState<Changes>(new Map());
  const newest = useRef(changes);
  const sending = useRef(new Set<string>());
  const failed = useRef(onFailed);
  useEffect(() => {
    failed.current = onFailed;
  });

  const keep = (source: string, change: DeliveryChange | undefined) => {
    const next = new Map(newest.current);
    if (change) next.set(source, change);
    else next.delete(source);
    newest.current = next;
    setChanges(next);
  };

  /**
   * The service takes the row of a source as a whole: the switches that were not moved are sent as they are by now, since the
   * user may have moved them on another machine.
   */
  const save = async (source: string, change: DeliveryChange): Promise<NotificationPreference> => {
    const latest = deliveryOf(await listPreferencesConnect(orgSlug), source);
    return setPreferenceConnect({ orgSlug, entityId: '', ...withChange(latest, change) });
  };

  /** One request at a time for each source, or an older choice could arrive last. */
  const send = async (source: string) => {
    if (sending.current.has(source)) return;
    sending.current.add(source);
    for (let change = newest.current.get(source); change; change = newest.current.get(source)) {
      let saved: NotificationPreference | undefined;
      try {
        saved = await save(source, change);
      } catch (failure) {
        console.error('Failed to save a notification preference:', failure);
      }
      const preference = saved;
      if (preference) setData((current) => current && withPreference(current, preference));
      // What the user has moved again meanwhile is sent next, whether this was saved or not.
      const left = changeSince(change, newest.current.get(source) ?? NO_CHANGE);
      keep(source, left);
      if (!preference && !left) failed.current();
    }
    sending.current.delete(source);
  };

  return {
    isLoaded: data !== undefined,
    hasFailed: data === undefined && error !== undefined,
    reload: refetch,
    deliveryOf: (source: string): Delivery =>
      withChange(deliveryOf(data ?? [], source), changes.get(source) ?? NO_CHANGE),
    change: (source: string, { isMuted, channels }: Partial<DeliveryChange>) => {
      const former = newest.current.get(source) ?? NO_CHANGE;
      keep(source, {
        isMuted: isMuted ?? former.isMuted,
        channels: { ...former.channels, ...channels },
      });
      void send(source);
    },
  };
}
