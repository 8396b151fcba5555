// The merge requests of the pod's branch, kept current by events.
import { dataOf, isEventOf, isKnownEvent } from '@corvantile/state/events/realtime-event.ts';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { GitPullRequest, RefreshCw } from 'lucide-react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { type RealtimeEvent, useEventSubscription } from '@/lib/realtime/event-subscriptions.ts';
import { listRepositoryMergeRequests } from '@/lib/repositories/repository-client.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { MergeRequestCard } from './MergeRequestCard.tsx';
import { PanelHint, SelectPodFirst } from './PanelHint.tsx';

/**
 * Lists the merge requests for the repository and branch of the selected pod. DeliveryTabContent
 * settles whether there is a pod, a repository and a branch, and only then mounts MergeRequests,
 * which loads the list and holds it. Two kinds of events keep that list current: merge request
 * events are matched by isOurs as grounds for a renewal, while pipeline events are written
 * straight into the loaded entries.
 */
export interface DeliveryTabContentProps {
  selectedPodKey: string | null;
  pod: CachedPod | null;
  t: Translator;
}

export function DeliveryTabContent({ selectedPodKey, pod, t }: DeliveryTabContentProps) {
  if (!selectedPodKey) return <SelectPodFirst t={t} />;
  const repositoryId = pod?.repository?.id;
  const branch = pod?.branch_name;
  // A repository id of 0 would pass, as only undefined counts as missing, but an empty branch name
  // is treated like none.
  if (repositoryId === undefined || !branch) {
    return (
      <PanelHint
        icon={<GitPullRequest />}
        text={t('ide.bottomPanel.deliveryTab.notAvailable')}
        detail={t('ide.bottomPanel.deliveryTab.requiresRepoBranch')}
      />
    );
  }
  return (
    <MergeRequests
      // Another branch starts with an empty list instead of the former branch's requests.
      key={`${repositoryId} ${branch}`}
      repositoryId={repositoryId}
      branch={branch}
      providerType={pod?.repository?.provider_type}
      t={t}
    />
  );
}

interface MergeRequestsProps {
  repositoryId: number;
  branch: string;
  providerType: string | undefined;
  t: Translator;
}

function MergeRequests({ repositoryId, branch, providerType, t }: MergeRequestsProps) {
  const orgSlug = useCurrentOrg()?.slug;
  const messageOf = (error: unknown) =>
    getLocalizedErrorMessage(error, t, t('ide.bottomPanel.deliveryTab.loadError'));
  // Tells whether an event concerns this list. The id is converted before comparing, so '12'
  // matches repository 12. An event that names no source branch counts as ours, since it may well
  // touch this branch; one that names another branch doesn't.
  const isOurs = (event: RealtimeEvent) => {
    if (!isKnownEvent(event) || !isEventOf(event, 'mr')) return false;
    const { repositoryId: changedId, sourceBranch } = dataOf(event);
    return Number(changedId) === repositoryId && (!sourceBranch || sourceBranch === branch);
  };
  // The organization, repository and branch identify the request. It stays disabled until there is
  // an organization, so the empty slug in the call only satisfies the type.
  const { data, loading, error, refetch, setData } = useAsyncData(
    async () => (await listRepositoryMergeRequests(orgSlug ?? '', repositoryId, { branch })).items,
    [orgSlug, repositoryId, branch],
    {
      enabled: Boolean(orgSlug),
      keepPreviousData: true,
      onError: (failure) => toast.error(messageOf(failure)),
      renewal: { onEvent: isOurs },
    },
  );

  // Patches the status and address of one request without loading the list again. Events of other
  // repositories are ignored, an mrId that isn't in the list changes nothing, and before the first
  // load there is no list to patch, so it stays undefined.
  useEventSubscription('pipeline:updated', (event) => {
    const change = dataOf(event);
    if (Number(change.repositoryId) !== repositoryId) return;
    const { pipelineStatus: pipeline_status, pipelineUrl: pipeline_url } = change;
    setData((requests) =>
      requests?.map((request) =>
        request.id === Number(change.mrId) ? { ...request, pipeline_status, pipeline_url } : request,
      ),
    );
  });

  const requests = data ?? [];
  // The spinner is only for a list with nothing in it. While existing requests are being refreshed
  // they stay visible, and just the refresh icon spins.
  if (loading && requests.length === 0) {
    return <PanelHint icon={<Spinner size="sm" />} text={t('ide.bottomPanel.deliveryTab.loading')} />;
  }
  // Comes before the empty check, so that a failed load isn't presented as a branch without merge
  // requests. It also takes precedence over requests that were loaded earlier.
  if (error) {
    return (
      <ErrorState
        size="compact"
        className="min-h-full py-2"
        title={messageOf(error)}
        retryLabel={t('common.refresh')}
        onRetry={refetch}
      />
    );
  }
  if (requests.length === 0) {
    return <PanelHint icon={<GitPullRequest />} text={t('ide.bottomPanel.deliveryTab.noMergeRequests')} />;
  }
  return (
    <>
      <div className="sticky top-0 z-10 flex h-9 items-center justify-between bg-background px-3">
        <span className="text-muted-foreground text-xs">
          {t('ide.bottomPanel.deliveryTab.mrCount', { count: requests.length })}
        </span>
        <IconButton label={t('common.refresh')} onClick={refetch}>
          <RefreshCw className={cn(loading && 'animate-spin')} />
        </IconButton>
      </div>
      <ul className="flex flex-col gap-2 px-3 pb-3">
        {requests.map((request) => (
          <MergeRequestCard key={request.id} mr={request} providerType={providerType} t={t} />
        ))}
      </ul>
    </>
  );
}
