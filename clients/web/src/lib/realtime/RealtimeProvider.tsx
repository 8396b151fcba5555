// Keeps a window up to date: owns its realtime connection, routes the events, fetches again what may have been missed after
// an interruption, and shows a reminder while there is no connection.

import type { RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useReminderStore } from '@/lib/reminders/reminder-store.ts';
import { DelayedWork } from './delayed-work.ts';
import { type EventRoutes, routeEvent } from './event-routes.ts';
import {
  type ConnectionState,
  useAllEventsSubscription,
  useRealtimeConnection,
} from './event-subscriptions.ts';
import { reconnectRegistry } from './reconnect-registry.ts';
import { handleAutopilotEvent } from './route-autopilot-events.ts';
import { handleBlockstoreEvent } from './route-blockstore-events.ts';
import { handleChannelEvent } from './route-channel-events.ts';
import { handleInfraEvent, type InfraEvent, TicketRefetch } from './route-infra-events.ts';
import { handleLoopEvent, LoopRefetch } from './route-loop-events.ts';
import { handlePodEvent, PodRefetch, RunnerRefetch } from './route-pod-events.ts';
import { useFreshMemberships } from './use-fresh-memberships.ts';

export interface RealtimeConnection {
  connectionState: ConnectionState;
  reconnect: () => void;
}

/**
 * Outside a provider, components get this value: they see 'disconnected' and may call reconnect
 * without effect, so they need no check for a missing context.
 */
const RealtimeContext = createContext<RealtimeConnection>({
  connectionState: 'disconnected',
  reconnect: () => {},
});

export function useRealtime(): RealtimeConnection {
  return useContext(RealtimeContext);
}

/** Shorter interruptions aren't shown. */
const REMINDER_DELAY_MS = 5000;
const REMINDER_ID = 'events-disconnected';

function useRefetchAfterConnect(connectionState: ConnectionState): void {
  useEffect(() => {
    // Runs after the first connection as well as after each later one. The effect returns what
    // execute returns, so a function from there would run as cleanup once the state changes.
    if (connectionState === 'connected') return reconnectRegistry.execute();
  }, [connectionState]);
}

function useConnectionReminder({ connectionState, reconnect }: RealtimeConnection): void {
  const t = useTranslations();
  // Both states become one boolean. A change from 'connecting' to 'reconnecting' therefore doesn't
  // run the effect again, and the delay isn't restarted.
  const recovering = connectionState === 'connecting' || connectionState === 'reconnecting';
  useEffect(() => {
    const { setReminder, clearReminder } = useReminderStore.getState();
    // Covers 'disconnected' as well as 'connected': the reminder is shown only while a connection
    // is being sought.
    if (!recovering) {
      clearReminder(REMINDER_ID);
      return;
    }
    const message = t('relayStatus.eventsReconnecting');
    const timer = setTimeout(
      // The signature stays the same, so a dismissed reminder doesn't come back before the connection does.
      () => setReminder({ id: REMINDER_ID, tone: 'warning', message, onAction: reconnect }, 'recovering'),
      REMINDER_DELAY_MS,
    );
    // If the connection is back after three seconds, this cancels the timer and nothing is ever
    // shown. A reminder already on display is removed by the next run, through the branch above.
    return () => clearTimeout(timer);
  }, [recovering, reconnect, t]);
}

export interface RealtimeProviderProps {
  children?: ReactNode;
  /** Gets the events without a family, such as notifications. */
  onEvent?: (event: RealtimeEvent) => void;
}

export function RealtimeProvider({ children, onEvent }: RealtimeProviderProps) {
  const { connectionState, reconnect } = useRealtimeConnection();
  // Keeps the same object until one of the two values changes. A new object for each render would
  // make all users of the context render too.
  const connection = useMemo(() => ({ connectionState, reconnect }), [connectionState, reconnect]);
  const t = useTranslations();
  // The initial function runs once for the mounted provider, so all renders share these objects.
  // Made anew in each render, they would lose track of work that is already scheduled, and bursts
  // of events would no longer be merged.
  const [refetches] = useState(() => ({
    loops: new LoopRefetch(),
    pods: new PodRefetch(),
    runners: new RunnerRefetch(),
    tickets: new TicketRefetch(),
    channel: new DelayedWork(),
  }));
  // The outer function does nothing on mount. The inner one runs on unmount and disposes of each
  // entry, so whatever is added to `refetches` needs a dispose method.
  useEffect(
    () => () => {
      for (const refetch of Object.values(refetches)) refetch.dispose();
    },
    [refetches],
  );

  useAllEventsSubscription((event) => {
    // One handler serves the four families runner, ticket, mr and pipeline. It gets the whole set
    // of refetches, since these events concern different records.
    const handleInfra = (infraEvent: InfraEvent) => handleInfraEvent(infraEvent, refetches);
    const routes: EventRoutes = {
      pod: (podEvent) => handlePodEvent(podEvent, refetches),
      channel: (channelEvent) => handleChannelEvent(channelEvent, refetches.channel),
      autopilot: handleAutopilotEvent,
      loop_run: (runEvent) => handleLoopEvent(runEvent, refetches.loops, t),
      runner: handleInfra,
      ticket: handleInfra,
      mr: handleInfra,
      pipeline: handleInfra,
      blockstore: handleBlockstoreEvent,
    };
    // Without onEvent, events that have no family are dropped silently.
    routeEvent(event, routes, (other) => onEvent?.(other));
  });
  useRefetchAfterConnect(connectionState);
  useFreshMemberships(connectionState);
  useConnectionReminder(connection);

  return <RealtimeContext value={connection}>{children}</RealtimeContext>;
}
