// The rail of a ticket: its pods, sub-tickets, commits and history, and the button that starts a pod for it.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { Circle, CircleCheck, Clock, GitPullRequest, SquareTerminal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { usePodCreationStore } from '@/components/pod-creation/last-choices.ts';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { RailSection } from '@/components/ui/RailSection.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { rowLook } from '@/components/ui/row-look.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getPodStatusInfo } from '@/lib/mesh/status-info.ts';
import { Link } from '@/lib/navigation/Link.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { usePods } from '@/lib/pods/pod-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useTicketPods } from '@/lib/tickets/ticket-pods.ts';
import type { TicketCommitRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { CreatePodForTicket } from '../CreatePodForTicket.tsx';
import { useTicketAddress } from '../use-ticket-address.ts';
import type { Missing, TicketExtraData } from './use-ticket-extra-data.ts';

/**
 * Builds the rail from two sources: the ticket's extra data comes in through props, while the pods
 * are loaded here and combined with the live pod store. Each list section falls back to `Nothing`
 * when it has no rows, which tells a failed load from a running one and from a truly empty list.
 * Deleting the ticket hides the actions and the button for a new pod, but the other sections stay.
 */
const SHOWN_COMMITS = 5;
/**
 * The statuses that make a pod count as working. `running` gets the success colour further down,
 * the other one the warning colour.
 */
const WORKING = new Set(['running', 'initializing']);

export interface TicketDetailSidebarProps
  extends Pick<TicketExtraData, 'subTickets' | 'relations' | 'commits' | 'missing' | 'retry'> {
  ticket: CachedTicket;
  /** Shown at the top. */
  actions: ReactNode;
  /** Hides the actions. */
  isDeleted: boolean;
}

export function TicketDetailSidebar({
  ticket,
  subTickets,
  relations,
  commits,
  missing,
  retry,
  actions,
  isDeleted,
}: TicketDetailSidebarProps) {
  const t = useTranslations('tickets.rail');
  // Merges the ticket's own dates with its relations, newest first. Times are compared as strings,
  // which needs one sortable format: `2024-05-02` comes before `2024-05-01`. A missing time counts
  // as an empty string and goes last. The sort is stable, so with equal times `updated` stays
  // above `created`. A type such as `blocked_by` reads `blocked by`, and a relation without a
  // target ticket shows a dash.
  const activity = [
    { key: 'updated', time: ticket.updated_at, text: t('activityUpdated') },
    { key: 'created', time: ticket.created_at, text: t('activityCreated') },
    ...relations.map(({ id, relation_type, target_ticket, created_at }) => ({
      key: id,
      time: created_at,
      text: `${relation_type.replaceAll('_', ' ')}: ${target_ticket?.slug ?? '—'}`,
    })),
  ].sort((a, b) => (b.time ?? '').localeCompare(a.time ?? ''));
  // The headings count whole lists, even where fewer rows are drawn: with 12 commits the heading
  // gets 12 and five rows follow. `Nothing` depends on the length alone, so rows that have arrived
  // stay on show even if `missing` is set.
  return (
    <>
      {!isDeleted && <div className="flex justify-end">{actions}</div>}
      <SpawnPod ticket={ticket} isDeleted={isDeleted} />
      <WorkingPods slug={ticket.slug} />
      <RailSection title={t('subTickets')} count={subTickets.length}>
        {subTickets.length === 0 && (
          <Nothing missing={missing.subTickets} onRetry={retry} icon={<Circle />} text={t('noSubTickets')} />
        )}
        {subTickets.map((each) => (
          <SubTicket key={each.slug} ticket={each} />
        ))}
      </RailSection>
      <RailSection title={t('pullRequests')} count={commits.length}>
        {commits.length === 0 && (
          <Nothing missing={missing.commits} onRetry={retry} icon={<GitPullRequest />} text={t('noPRs')} />
        )}
        {commits.slice(0, SHOWN_COMMITS).map((commit) => (
          <Commit key={commit.id} commit={commit} />
        ))}
      </RailSection>
      <RailSection title={t('activity')}>
        <ul>
          {activity.map(({ key, time, text }) => (
            <ActivityRow key={key} time={time} text={text} />
          ))}
        </ul>
      </RailSection>
    </>
  );
}

/** The dialog stays open when the ticket is deleted: the user may have typed a long prompt in it. */
function SpawnPod({ ticket, isDeleted }: Pick<TicketDetailSidebarProps, 'ticket' | 'isDeleted'>) {
  const t = useTranslations();
  // Decides whether the dialog gets the ticket or `undefined`. It lives here, outside the part
  // hidden by `isDeleted`, so it outlasts the button.
  const [isOpen, setOpen] = useState(false);
  const agent = usePodCreationStore((state) => state.lastAgentSlug);
  return (
    <>
      {!isDeleted && (
        <div>
          <Button className="h-11 w-full font-semibold" onClick={() => setOpen(true)}>
            <SquareTerminal />
            {t('tickets.detail.spawnPod')}
          </Button>
          <p className="mt-1.5 truncate text-center text-muted-foreground text-xs">
            {ticket.repository?.name ?? '—'}
            {agent && ` · ${t('tickets.detail.lastUsedAgent', { agent })}`}
          </p>
        </div>
      )}
      <CreatePodForTicket ticket={isOpen ? ticket : undefined} onClose={() => setOpen(false)} />
    </>
  );
}

function WorkingPods({ slug }: { slug: string }) {
  const t = useTranslations();
  const router = useRouter();
  const org = useCurrentOrg()?.slug ?? '';
  const { pods, missing, retry } = useTicketPods(slug);
  // Only adds newer fields to pods of this ticket; other pods in the store are left out. A pod the
  // store doesn't know keeps its own record, as spreading `undefined` adds nothing.
  const known = usePods();
  // The pod store is updated by events, and newer than the ticket's own list.
  const latest = pods.map((pod) => ({ ...pod, ...known.find(({ pod_key }) => pod_key === pod.pod_key) }));
  // Has to come after the merge: a pod that is `running` in the ticket's list but has another,
  // finished status in the store drops out. A pod without a status never counts as working.
  const working = latest.filter(({ status = '' }) => WORKING.has(status));
  // Adds the pane before navigating, so that it is already in the store when the workspace opens.
  // `getState()` is enough in a handler, which needs no subscription.
  const open = (podKey: string) => {
    useWorkspaceStore.getState().addPane(podKey);
    router.push(`/${org}/workspace`);
  };
  // Counts working pods only, so the section can show 0 and the empty text although the ticket has
  // pods.
  return (
    <RailSection title={t('tickets.rail.workingPods')} count={working.length}>
      {working.length === 0 && (
        <Nothing
          missing={missing}
          onRetry={retry}
          icon={<SquareTerminal />}
          text={t('tickets.rail.noPods')}
        />
      )}
      {working.map(({ pod_key, status = '', agent_status = '' }) => (
        <button
          key={pod_key}
          type="button"
          onClick={() => open(pod_key)}
          className={cn(rowLook, '-mx-2 w-[calc(100%+1rem)]')}
        >
          <span
            role="img"
            aria-label={getPodStatusInfo(status).label}
            title={getPodStatusInfo(status).label}
            className={cn('size-2 shrink-0 rounded-full', status === 'running' ? 'bg-success' : 'bg-warning')}
          />
          <span className="min-w-0 flex-1 truncate font-mono text-xs">{getShortPodKey(pod_key)}</span>
          <AgentStatusBadge agentStatus={agent_status} podStatus={status} />
        </button>
      ))}
    </RailSection>
  );
}

function SubTicket({ ticket: { slug, title, status } }: { ticket: CachedTicket }) {
  const addressOf = useTicketAddress();
  // Only `done` gets the check mark and the struck-out title; every other status looks open.
  const isDone = status === 'done';
  const Icon = isDone ? CircleCheck : Circle;
  return (
    <Link href={addressOf(slug)} className={cn(rowLook, '-mx-2 h-auto items-start py-1.5')}>
      <Icon className={cn('mt-0.5 size-4', isDone ? 'text-success' : 'text-muted-foreground')} />
      <span className="min-w-0">
        <span className="block truncate font-mono text-muted-foreground text-xs">{slug}</span>
        <span className={cn('block truncate', isDone && 'text-muted-foreground line-through')}>{title}</span>
      </span>
    </Link>
  );
}

/**
 * Shortens the hash to seven characters, as Git commonly does. The message is cut to one line, so
 * its full text goes into the tooltip.
 */
function Commit({ commit: { commit_sha, commit_message } }: { commit: TicketCommitRecord }) {
  return (
    <div className="flex items-start gap-2 py-1.5">
      <GitPullRequest className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        <span className="block font-mono text-muted-foreground text-xs">{commit_sha.slice(0, 7)}</span>
        <span className="block truncate" title={commit_message}>
          {commit_message}
        </span>
      </span>
    </div>
  );
}

function ActivityRow({ time, text }: { time: string | undefined; text: string }) {
  // An entry without a time, such as a ticket that has no `updated_at`, is left out instead of
  // showing an empty date.
  if (!time) return null;
  return (
    <li className="flex items-start gap-2 py-1">
      <Clock className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        <span className="block break-words first-letter:uppercase">{text}</span>
        <RelativeTime time={time} format="activity" className="text-muted-foreground text-xs" />
      </span>
    </li>
  );
}

interface NothingProps {
  /**
   * Undefined once the list has arrived; otherwise it tells why the list isn't there.
   */
  missing: Missing;
  onRetry: () => void;
  icon: ReactNode;
  /** Shown once it is known that there is nothing. */
  text: string;
}

/**
 * Checks `failed` first, because that value is truthy too and would otherwise read as loading. Any
 * other truthy value means the list is still on its way, and only without one does `text` claim
 * that there is nothing.
 */
function Nothing({ missing, onRetry, icon, text }: NothingProps) {
  const t = useTranslations('common');
  if (missing === 'failed') return <NotLoaded onRetry={onRetry} />;
  return <RailEmpty icon={icon}>{missing ? t('loading') : text}</RailEmpty>;
}

/**
 * The `[&>svg]` rule sizes the icon, so callers pass it without a class.
 */
function RailEmpty({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <p className="flex min-h-8 items-center gap-2 text-muted-foreground text-xs [&>svg]:size-4">
      {icon}
      {children}
    </p>
  );
}
