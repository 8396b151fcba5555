// Adds running pods to a channel, and removes them.
import { Bot } from 'lucide-react';
import { useEffect } from 'react';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { channelApi } from '@/lib/channels/channel-client.ts';
import { fetchChannelPods, useChannelPods } from '@/lib/channels/channel-pods.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getPodDisplayName, getShortPodKey, type NamedPod } from '@/lib/pods/pod-display-name.ts';
import { useKnownPods, usePodStore } from '@/lib/pods/pod-store.ts';
import { isAlivePod } from './channel-pod-status.ts';
import { type ManagedEntry, ManagedList, ManagerPopover } from './ManagerPopover.tsx';

export interface ChannelPodManagerProps {
  channelId: number;
  /**
   * Stays undefined while the number isn't known, as the rail does while its chat is awaited. It
   * only labels the popover; the two lists inside count their own entries.
   */
  podCount: number | undefined;
  /**
   * Called after a pod has joined or left and the refetch of the channel's pods has settled, even
   * if that refetch failed. A refused change doesn't get this far.
   */
  onPodsChanged?: () => void;
}

export function ChannelPodManager({ podCount, ...rest }: ChannelPodManagerProps) {
  const t = useTranslations('mesh.channelPodManager');
  return (
    <ManagerPopover
      icon={<Bot />}
      count={podCount}
      label={t('title')}
      title={t('title')}
      description={t('description')}
    >
      <ManagedPods {...rest} />
    </ManagerPopover>
  );
}

/** Longer names are truncated by the layout. */
const NAME_LENGTH = 60;
const WORKING = new Set(['running', 'initializing']);

function ManagedPods({ channelId, onPodsChanged }: Omit<ChannelPodManagerProps, 'podCount'>) {
  const t = useTranslations('mesh.channelPodManager');
  const { pods: joined, loading, failed, refresh } = useChannelPods(channelId);
  // The store's list may be filtered by the side panel, so all known pods are used.
  const pods = useKnownPods();
  // The braceless `void` makes the effect return undefined; otherwise React would take the
  // returned promise for a cleanup function. The empty dependency list means one request each time
  // the popover's content is mounted.
  useEffect(() => void usePodStore.getState().fetchPods({ status: 'running' }), []);

  // Takes a request that is already under way. If it rejects, the error passes through to the
  // caller of the entry's action, and neither the refetch nor `onPodsChanged` runs.
  const change = async (work: Promise<unknown>) => {
    await work;
    // The change has succeeded, even if the list can't be refreshed.
    await fetchChannelPods(channelId).catch((error: unknown) =>
      console.warn('Failed to fetch channel pods:', error),
    );
    onPodsChanged?.();
  };
  // `action` arrives as a function, not as a promise, because entries are built on each render:
  // the request must start only when the entry is used.
  const entryOf = (pod: NamedPod, className: string, action: () => Promise<unknown>): ManagedEntry => ({
    key: pod.pod_key,
    icon: <Bot className={className} />,
    name: getPodDisplayName(pod, NAME_LENGTH),
    detail: getShortPodKey(pod.pod_key),
    action: () => change(action()),
  });
  // With a and b joined, and a running, c running and d ended among the known pods, only c is
  // offered: a is already in the channel and d has no working status.
  const joinedKeys = new Set(joined.map((pod) => pod.pod_key));
  const available = pods.filter((pod) => WORKING.has(pod.status) && !joinedKeys.has(pod.pod_key));

  // Placeholders and the failure notice replace the lists only while no joined pod is known, so a
  // refetch after a change doesn't blank what is already shown.
  if (loading && joined.length === 0) return <SkeletonRows rows={3} withIcon className="p-2" />;
  if (failed && joined.length === 0) {
    return <NotLoaded onRetry={() => void refresh().catch(() => {})} className="p-3" />;
  }
  if (joined.length + available.length === 0) {
    return <p className="p-3 text-muted-foreground">{t('empty')}</p>;
  }
  return (
    <>
      <ManagedList
        kind="remove"
        title={t('joined')}
        total={joined.length}
        entries={joined.map((pod) => {
          // The store's record is preferred for the name and status; a joined pod that the store
          // doesn't know is shown from the channel's own record.
          const known = pods.find(({ pod_key }) => pod_key === pod.pod_key) ?? pod;
          const look = isAlivePod(known.status) ? 'text-success' : 'text-muted-foreground';
          return entryOf(known, look, () => channelApi.leavePod(channelId, pod.pod_key));
        })}
      />
      <ManagedList
        kind="add"
        title={t('available')}
        total={available.length}
        entries={available.map((pod) =>
          entryOf(pod, 'text-muted-foreground', () => channelApi.joinPod(channelId, pod.pod_key)),
        )}
      />
    </>
  );
}
