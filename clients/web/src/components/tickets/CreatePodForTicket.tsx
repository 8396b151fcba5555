// The dialog that creates a pod for a ticket. The board and the ticket's page open it.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useMemo } from 'react';
import { toast } from 'sonner';
import { toastUntilStarted } from '@/components/pod-creation/toast-until-started.ts';
import { CreatePodModal } from '@/components/shell/shell-dialogs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { fetchTicketPods } from '@/lib/tickets/ticket-pods.ts';
import { buildTicketContext } from './build-ticket-context.ts';

/**
 * Wraps CreatePodModal so that a new pod starts with the context of a ticket. The modal's open
 * state and its context both derive from `ticket`, so the parent has to clear that in `onClose`
 * for the dialog to go away. After success, `whenCreated` announces the pod, puts it into the pod
 * store, asks for the sidebar's list and the ticket's pods again, and calls the parent's
 * `onCreated` last.
 */
export interface CreatePodForTicketProps {
  /** The dialog is open while this is set. */
  ticket: CachedTicket | undefined;
  onClose: () => void;
  onCreated?: (pod: CachedPod) => void;
}

export function CreatePodForTicket({ ticket, onClose, onCreated }: CreatePodForTicketProps) {
  const t = useTranslations();
  const context = useMemo(() => ticket && buildTicketContext(ticket, ticket.slug), [ticket]);
  const slug = ticket?.slug;
  const whenCreated = useCallback(
    (pod: CachedPod) => {
      const description = `Pod: ${getPodDisplayName(pod)}`;
      toastUntilStarted(pod.pod_key, (options) =>
        toast.success(t('workspace.podCreated'), { ...options, description }),
      );
      // Read from the store at the moment of creation, so the refresh uses the filter of that
      // moment, and this component doesn't render again whenever pods change.
      const { upsertPod, fetchSidebarPods, currentSidebarFilter } = usePodStore.getState();
      upsertPod(pod);
      void fetchSidebarPods(currentSidebarFilter, { silent: true });
      // The pod exists by now, so a failed refresh of the ticket's list is dropped and `onCreated`
      // still runs.
      if (slug) fetchTicketPods(slug).catch(() => undefined);
      onCreated?.(pod);
    },
    [t, slug, onCreated],
  );
  return (
    <CreatePodModal
      open={ticket !== undefined}
      onClose={onClose}
      onCreated={whenCreated}
      ticketContext={context}
    />
  );
}
