// The details of a pod, and the other pods of its ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import {
  Bot,
  CircleAlert,
  Clock,
  FolderGit2,
  GitBranch,
  Link2,
  Server,
  SquareTerminal,
  Ticket,
  User,
} from 'lucide-react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getPodStatusInfo } from '@/lib/mesh/status-info.ts';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { useKnownPods } from '@/lib/pods/pod-store.ts';
import { InfoRow } from './InfoRow.tsx';
import { PanelHint, SelectPodFirst } from './PanelHint.tsx';
import { getRelatedPods } from './related-pods.ts';

/**
 * Describes the selected pod: its name and status on top, then a grid of facts, then the pods
 * related to it. The pod record comes from the parent, while the candidates for related pods are
 * read from the pod store and narrowed down by getRelatedPods. Facts without a value are left out
 * one by one, so the grid grows and shrinks with what is known about the pod.
 */
export interface InfoTabContentProps {
  selectedPodKey: string | null;
  pod: CachedPod | null;
  orgSlug: string;
  t: Translator;
}

export function InfoTabContent({ selectedPodKey, pod, orgSlug, t }: InfoTabContentProps) {
  // Stands above the early returns because useKnownPods is a hook and has to run on every render.
  // For that reason getRelatedPods is also called with a null pod.
  const relatedPods = getRelatedPods(useKnownPods(), pod);
  if (!selectedPodKey) return <SelectPodFirst t={t} />;
  // A key can be selected without a matching pod record, which is a different case from having no
  // selection and gets its own text.
  if (!pod) return <PanelHint icon={<SquareTerminal />} text={t('ide.bottomPanel.infoTab.notFound')} />;
  return (
    <div className="p-3">
      <div className="flex items-center gap-2 pb-2">
        <h3 className="min-w-0 truncate font-semibold text-control">{getPodDisplayName(pod, 40)}</h3>
        <PodStatusBadge status={pod.status} />
      </div>
      <dl className="grid gap-x-6 @min-[32rem]:grid-cols-2">
        <PodFacts pod={pod} orgSlug={orgSlug} t={t} />
      </dl>
      {relatedPods.length > 0 && <RelatedPodsList relatedPods={relatedPods} t={t} />}
    </div>
  );
}

/**
 * Label and tone come from the same lookup as the label and color in the related pods list, so a
 * status reads the same in both places.
 */
function PodStatusBadge({ status }: { status: string }) {
  const { label, tone } = getPodStatusInfo(status);
  return (
    <StateTag tone={tone} className="shrink-0">
      {label}
    </StateTag>
  );
}

/**
 * Uses the locale and time zone of the browser. A string that cannot be parsed doesn't throw here
 * but comes out as 'Invalid Date'.
 */
const timeOf = (moment: string) => new Date(moment).toLocaleString();

/**
 * Returns the rows without a wrapper, so that they are direct children of the grid in the
 * surrounding dl. The pod key and the creation time are shown in any case, the latter as '-' if
 * unknown. The agent's status appears only while the pod is running, even if the record still
 * carries one afterwards.
 */
function PodFacts({ pod, orgSlug, t }: { pod: CachedPod; orgSlug: string; t: Translator }) {
  const label = (key: string) => t(`ide.bottomPanel.infoTab.${key}`);
  // With the slug 'acme' the path 'tickets/T-1' becomes '/acme/tickets/T-1'. Without a slug there
  // is no route, and InfoRow then shows plain text instead of a link.
  const routeTo = (path: string) => (orgSlug ? `/${orgSlug}/${path}` : undefined);
  const { agent, runner, repository, ticket, created_by: creator } = pod;
  // The message decides whether there is an error row at all; a code alone shows nothing. Code
  // 'E1' and message 'no space' are later joined to '[E1] no space'. Without a code the first
  // entry is empty and filtered out, which avoids a leading blank.
  const error = pod.error_message && [pod.error_code && `[${pod.error_code}]`, pod.error_message];
  return (
    <>
      <InfoRow icon={SquareTerminal} label={label('podKey')} value={pod.pod_key} mono />
      {agent && <InfoRow icon={Bot} label={label('agent')} value={agent.name} />}
      {pod.agent_status && pod.status === 'running' && (
        <InfoRow
          icon={Bot}
          label={label('agentStatus')}
          value={
            <AgentStatusBadge
              variant="inline"
              agentStatus={pod.agent_status}
              podStatus={pod.status}
              className="text-sm"
            />
          }
        />
      )}
      {runner && <InfoRow icon={Server} label={label('runner')} value={runner.node_id} mono />}
      {repository && (
        <InfoRow
          icon={FolderGit2}
          label={label('repository')}
          value={repository.slug}
          href={routeTo(`infra?tab=repositories&id=${repository.id}`)}
        />
      )}
      {pod.branch_name && <InfoRow icon={GitBranch} label={label('branch')} value={pod.branch_name} mono />}
      {pod.sandbox_path && (
        <InfoRow icon={FolderGit2} label={label('worktree')} value={pod.sandbox_path} mono />
      )}
      {ticket && (
        <InfoRow
          icon={Ticket}
          label={label('ticket')}
          value={`${ticket.slug} - ${ticket.title}`}
          href={routeTo(`tickets/${ticket.slug}`)}
        />
      )}
      {creator && <InfoRow icon={User} label={label('createdBy')} value={creator.name || creator.username} />}
      {pod.started_at && <InfoRow icon={Clock} label={label('startedAt')} value={timeOf(pod.started_at)} />}
      <InfoRow
        icon={Clock}
        label={label('createdAt')}
        value={pod.created_at ? timeOf(pod.created_at) : '-'}
      />
      {error && (
        <InfoRow
          icon={CircleAlert}
          label={label('error')}
          value={error.filter(Boolean).join(' ')}
          className="col-span-full text-destructive [&_*]:text-destructive"
        />
      )}
    </>
  );
}

/**
 * Expects at least one pod, as the caller leaves out the whole section for an empty list. The rows
 * are information only and don't select a pod.
 */
function RelatedPodsList({ relatedPods, t }: { relatedPods: readonly CachedPod[]; t: Translator }) {
  return (
    <section className="mt-2 border-t pt-2">
      <h4 className="flex items-center gap-1.5 pb-1 font-medium text-xs">
        <Link2 className="size-3.5 text-muted-foreground" />
        {t('ide.bottomPanel.infoTab.relatedPods', { count: relatedPods.length })}
      </h4>
      <ul>
        {relatedPods.map((pod) => {
          // The color is a text class shared by dot and label: the dot is filled with bg-current
          // and so takes the text color.
          const { label, color } = getPodStatusInfo(pod.status);
          return (
            <li key={pod.pod_key} className="flex h-7 items-center gap-2">
              <span className={cn('size-2 shrink-0 rounded-full bg-current', color)} />
              <span className="min-w-0 truncate">{getPodDisplayName(pod)}</span>
              <span className={cn('shrink-0 text-xs', color)}>{label}</span>
              {pod.agent && <span className="shrink-0 text-muted-foreground text-xs">{pod.agent.name}</span>}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
