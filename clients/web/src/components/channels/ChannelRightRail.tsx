// The rail beside a channel's conversation: agents, members, linked ticket and repository, and the document.
import { ChevronRight, FolderGit2, Settings, Ticket } from 'lucide-react';
import { type ReactNode, type Ref, useState } from 'react';
import { usePodStatusText } from '@/components/pods/use-pod-status-text.ts';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { RailSection } from '@/components/ui/RailSection.tsx';
import { rowLook } from '@/components/ui/row-look.ts';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { nameOfPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useChannelLinks } from '@/lib/channels/channel-links.ts';
import { useChannelPods } from '@/lib/channels/channel-pods.ts';
import { useChannelMembers } from '@/lib/channels/channel-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { usePods } from '@/lib/pods/pod-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { ChannelMemberManager } from './ChannelMemberManager.tsx';
import { ChannelPodManager } from './ChannelPodManager.tsx';
import { isAlivePod, podTone } from './channel-pod-status.ts';
import type { ChannelChat } from './use-channel-chat.ts';
import { useMembersFailure } from './use-members-failure.ts';

export interface ChannelRightRailProps {
  chat: ChannelChat;
  /** It covers a part of the conversation, for want of room beside it. */
  isOverlapping: boolean;
  onOpenSettings: () => void;
  ref?: Ref<HTMLElement>;
}

/**
 * Most of the data comes from `chat`: its channel gives the counts, the document and the links,
 * while `isAwaited` holds back statements that nothing exists. The pods and members are read by
 * channel id through their own hooks, so each section can load or fail on its own.
 */
export function ChannelRightRail({ chat, isOverlapping, onOpenSettings, ref }: ChannelRightRailProps) {
  const t = useTranslations('channels');
  const { channelId, currentChannel: channel } = chat;
  const { pods, isMissing, retry } = useRailPods(channelId);
  const { ticket, repository } = useChannelLinks(channel);
  // Both linked cards need the slug for their paths, so the whole section is left out without it.
  const orgSlug = useCurrentOrg()?.slug;
  // The channel's own count wins over the length of the list, as it can be there first: a count of
  // 3 with no pods loaded yet gives three placeholder rows. Only if the channel has no count does
  // the list decide.
  const agentCount = channel?.agent_count ?? pods.length;
  // Without a channel the count stays unset instead of claiming 0. A channel that is there but
  // carries no count is taken to have 0 members.
  const memberCount = channel && (channel.member_count ?? 0);
  // Trimmed so that a document of nothing but whitespace counts as empty and gets the placeholder
  // text.
  const document = channel?.document?.trim();
  // The agents section shows one of four things: the list as soon as it has a pod; placeholders if
  // the count is above 0 and loading hasn't failed; a retry notice if it failed with nothing to
  // show; or the empty text, once the chat is no longer awaited and the count is 0. While the chat
  // is awaited and the count is 0, it stays blank.
  return (
    <aside
      ref={ref}
      // A click on its texts keeps the focus here, so that Escape closes it.
      tabIndex={-1}
      className={cn(
        'flex w-70 shrink-0 flex-col gap-4 overflow-y-auto border-l bg-background p-4 outline-none',
        // Hidden as soon as the panel is too narrow, before React takes it out: a conversation that is squeezed for a moment
        // would lose its place.
        isOverlapping ? 'absolute inset-y-0 right-0 shadow-popover' : '@max-[700px]:hidden',
      )}
    >
      <RailSection
        title={t('rightRail.agents')}
        action={
          <ChannelPodManager
            channelId={channelId}
            podCount={chat.isAwaited ? undefined : agentCount}
            onPodsChanged={chat.handlePodsChanged}
          />
        }
      >
        {pods.length > 0 && <PodList pods={pods} />}
        {/* The number of agents is known before their list is loaded. */}
        {pods.length === 0 && agentCount > 0 && !isMissing && (
          <SkeletonRows withIcon rows={agentCount} rowClassName="h-9 px-0" />
        )}
        {isMissing && <NotLoaded onRetry={retry} />}
        {agentCount === 0 && pods.length === 0 && !isMissing && !chat.isAwaited && (
          <Nothing>{t('rightRail.agentsEmpty')}</Nothing>
        )}
      </RailSection>
      <RailSection
        title={t('rightRail.members')}
        action={<ChannelMemberManager channelId={channelId} memberCount={memberCount} />}
      >
        <MemberPictures channelId={channelId} />
      </RailSection>
      {orgSlug && (ticket || repository) && (
        <RailSection title={t('rightRail.linked')}>
          {ticket && (
            <LinkedCard icon={<Ticket />} href={`/${orgSlug}/tickets/${ticket.slug}`} name={ticket.slug} />
          )}
          {repository && (
            <LinkedCard
              icon={<FolderGit2 />}
              href={`/${orgSlug}/infra?tab=repositories&id=${repository.id}`}
              name={repository.name}
            />
          )}
        </RailSection>
      )}
      <RailSection
        title={t('rightRail.document')}
        action={
          <IconButton label={t('header.settings')} side="left" onClick={onOpenSettings}>
            <Settings />
          </IconButton>
        }
      >
        {document && <Markdown compact content={document} />}
        {!document && !chat.isAwaited && <Nothing>{t('rightRail.documentEmpty')}</Nothing>}
      </RailSection>
    </aside>
  );
}

/**
 * The part of a pod that a line in the rail needs. Without an alias the key serves as the name.
 */
interface RailPod {
  pod_key: string;
  alias?: string;
  status?: string;
}

/** The status comes from the pod store, which events keep up to date. */
function useRailPods(channelId: number) {
  const { pods: joined, failed, refresh } = useChannelPods(channelId);
  // Indexed by key, so each joined pod finds its store record without a search through the list.
  // Only the status is taken from it: a pod that the channel's list calls running but the store
  // calls completed is shown as completed, with the alias still from the channel's list. A pod
  // unknown to the store keeps the status it came with.
  const known = new Map(usePods().map((pod) => [pod.pod_key, pod]));
  return {
    pods: joined.map((pod): RailPod => ({ ...pod, status: known.get(pod.pod_key)?.status ?? pod.status })),
    /** The pods could not be loaded. */
    isMissing: failed && joined.length === 0,
    // The rejection is swallowed so that a failed retry leaves no unhandled promise.
    retry: () => void refresh().catch(() => {}),
  };
}

/**
 * Members beyond the twelfth get no picture; the number beside the section's title comes from the
 * channel and isn't cut.
 */
const MAX_PICTURES = 12;

/**
 * The channel's members are only ids here; names and pictures come from the organization's
 * members. The two lists load separately, so there may be nothing to draw until both have arrived.
 */
function MemberPictures({ channelId }: { channelId: number }) {
  const members = useChannelMembers(channelId);
  const { members: people } = useOrganizationMembers();
  const { failed, retry } = useMembersFailure(channelId);
  // Keeps the order of the channel's members and drops those without a matching person, since
  // flatMap flattens the empty array away. User ids 4, 9 and 7 with only persons 7 and 4 known
  // give 4, then 7.
  const shown = members.flatMap(({ user_id }) => people.find(({ id }) => id === user_id) ?? []);
  // A failure is reported only if there is no picture at all; pictures that can be drawn take
  // precedence over the notice.
  if (shown.length === 0 && failed) return <NotLoaded onRetry={retry} />;
  return (
    <div className="flex min-h-7 flex-wrap gap-1">
      {shown.slice(0, MAX_PICTURES).map((person) => (
        <Avatar key={person.id} named name={nameOfPerson(person)} picture={person.avatarUrl} />
      ))}
    </div>
  );
}

function Nothing({ children }: { children: ReactNode }) {
  return (
    <p className="rounded-md border border-dashed px-3 py-4 text-center text-muted-foreground text-xs">
      {children}
    </p>
  );
}

function LinkedCard({ icon, href, name }: { icon: ReactNode; href: string; name: string }) {
  return (
    <Link href={href} className={cn(rowLook, 'mb-1 border')}>
      {icon}
      <span className="truncate font-mono">{name}</span>
    </Link>
  );
}

/** Ended pods are collapsed if others are alive, until the user expands them. */
function PodList({ pods }: { pods: readonly RailPod[] }) {
  const t = useTranslations('channels.rightRail');
  // Undefined until the user clicks the button; from then on the choice outranks the default below
  // for as long as the list is mounted.
  const [chosen, setChosen] = useState<boolean>();
  const alive = pods.filter((pod) => isAlivePod(pod.status));
  // The exact complement of `alive`, so each pod is in one of the two lists and none is lost,
  // whatever its status.
  const destroyed = pods.filter((pod) => !isAlivePod(pod.status));
  // Two alive and three ended pods start collapsed. When the last alive one ends, the list opens
  // by itself, so that the rail doesn't show just a button. `??` rather than `||` matters here: a
  // chosen `false` must keep the list closed.
  const expanded = chosen ?? alive.length === 0;
  return (
    <>
      {alive.map((pod) => (
        <PodLine key={pod.pod_key} pod={pod} />
      ))}
      {destroyed.length > 0 && (
        <button
          type="button"
          aria-expanded={expanded}
          onClick={() => setChosen(!expanded)}
          className={cn(rowLook, 'h-7 w-full text-muted-foreground text-xs')}
        >
          <ChevronRight className={cn('size-3.5 transition-transform', expanded && 'rotate-90')} />
          {t('destroyed')} · {destroyed.length}
        </button>
      )}
      {expanded && destroyed.map((pod) => <PodLine key={pod.pod_key} pod={pod} isOver />)}
    </>
  );
}

/**
 * `isOver` only changes the look, to faded and struck through; the colours of the tile and the dot
 * follow the pod's status in either case.
 */
function PodLine({ pod, isOver = false }: { pod: RailPod; isOver?: boolean }) {
  // `||` rather than `??`, so that an empty alias falls back to the key as well.
  const name = pod.alias || pod.pod_key;
  // Destructuring a string takes its first whole code point, so an emoji at the start isn't cut in
  // half as `name[0]` would do. An alias of "reviewer" gives the tile "R"; an empty name gives
  // "?".
  const [letter = '?'] = name;
  const { fill, dotColor } = podTone(pod.status);
  // The dot tells the status by colour alone, so this text is both its accessible label and its
  // tooltip.
  const status = usePodStatusText(pod.status ?? '');
  return (
    <p className={cn('flex h-9 items-center gap-2', isOver && 'opacity-60')}>
      <span
        aria-hidden="true"
        className={cn(
          'flex size-7 shrink-0 items-center justify-center rounded-md font-mono font-semibold',
          fill,
        )}
      >
        {letter.toUpperCase()}
      </span>
      <span
        className={cn('min-w-0 flex-1 truncate font-mono', isOver && 'text-muted-foreground line-through')}
      >
        {name}
      </span>
      <span
        role="img"
        aria-label={status}
        title={status}
        className={cn('size-1.5 shrink-0 rounded-full', dotColor)}
      />
    </p>
  );
}
