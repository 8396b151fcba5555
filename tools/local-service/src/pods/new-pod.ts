// Creates a pod for a user: which runner takes it, what the agentfile says, and whether the plan allows one more.
import { create } from '@bufbuild/protobuf';
import { PodAgentInfoSchema, PodCreatedByInfoSchema, PodRunnerInfoSchema } from '@corvantile/schema/pod';
import type { Backend } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { OrganizationRecord, UserRecord } from '../records/accounts.ts';
import { agentNamed } from '../records/agents.ts';
import { isFull, planOf } from '../records/plans.ts';
import { conversationLeftBy, isLive, livePodsOn, type PodRecord, podByKey, pods } from '../records/pods.ts';
import {
  originOf,
  podRepositoryInfo,
  type RepositoryRecord,
  repositoryBySlug,
  visibleRepository,
} from '../records/repositories.ts';
import { type RunnerRecord, runners } from '../records/runners.ts';
import { podTicketInfo, ticketBySlug } from '../records/tickets.ts';
import { readAgentfileLayer } from './agentfile.ts';
import { permissionModeIn } from './permission-mode.ts';

/**
 * With a sourcePodKey, most of what is left out here comes from that pod instead: agent, runner,
 * repository, ticket, alias and branch. The prompt does not, and perpetual falls back to false.
 */
export interface PodWish {
  agentSlug: string;
  runnerId?: bigint | undefined;
  ticketSlug?: string | undefined;
  alias?: string | undefined;
  agentfileLayer?: string | undefined;
  repositoryId?: bigint | undefined;
  cols?: number | undefined;
  rows?: number | undefined;
  /** A pod that has ended, whose folder and task the new one takes over. */
  sourcePodKey?: string | undefined;
  /** Whether its agent goes on with the conversation of that pod. */
  resumeAgentSession?: boolean | undefined;
  perpetual?: boolean | undefined;
  /** What the service adds to the user's request, such as the loop that runs the pod. */
  extra?: Partial<PodRecord> | undefined;
}

/**
 * Each check throws before the pod is created, so a refused request leaves no pod behind and the
 * source can still be resumed. The quota is checked before a runner is chosen: an organization at
 * its limit hears of its plan, even when its runners are full too.
 */
export function createPodFor(
  backend: Backend,
  org: OrganizationRecord,
  user: UserRecord,
  wish: PodWish,
): PodRecord {
  const { store } = backend;
  const source = wish.sourcePodKey ? resumablePod(backend, org, wish.sourcePodKey) : undefined;
  // An empty slug counts as none, hence || and not ??.
  const agentSlug = wish.agentSlug || source?.agent?.slug;
  if (!agentSlug) throw invalid('Choose an agent');
  requireQuota(backend, org);
  // The source's runner counts as wished for, so a resumed pod is never moved to another one: if
  // that runner is offline or full, the request fails.
  const runner = chooseRunner(backend, org, agentSlug, wish.runnerId ?? source?.runnerId);
  // Without a layer this yields mode "pty", no bundles and an empty config. Taken as settings,
  // these defaults would replace those of a resumed pod.
  const layer = readAgentfileLayer(wish.agentfileLayer ?? '');
  const repository = repositoryOf(backend, org, user, wish.repositoryId, layer.repositorySlug);
  const ticket = wish.ticketSlug ? ticketBySlug(store, org.id, wish.ticketSlug) : undefined;
  if (wish.ticketSlug && !ticket) throw notFound(`Ticket "${wish.ticketSlug}"`);

  // A resumed pod keeps its settings unless the request names others.
  const settings =
    source && !wish.agentfileLayer
      ? source
      : {
          interactionMode: layer.mode,
          envBundles: layer.envBundles,
          permissionMode: permissionModeIn(layer.config),
          model: layer.config.model,
        };

  // A size of 0 counts as missing and becomes 80 by 24. The branch is the layer's, else the
  // default of a repository named in this request, else the source's. The fields of extra are
  // spread last and override whatever stands above them.
  const pod = backend.pods.create({
    orgId: org.id,
    createdById: user.id,
    runnerId: runner.id,
    cols: wish.cols || 80,
    rows: wish.rows || 24,
    interactionMode: settings.interactionMode,
    agent: create(PodAgentInfoSchema, agentNamed(agentSlug)),
    runner: create(PodRunnerInfoSchema, { id: runner.id, nodeId: runner.nodeId, status: runner.status }),
    createdBy: create(PodCreatedByInfoSchema, { id: user.id, username: user.username, name: user.name }),
    repository: repository ? podRepositoryInfo(repository) : source?.repository,
    origin: repository ? originOf(repository) : source?.origin,
    ticket: ticket ? podTicketInfo(ticket) : source?.ticket,
    alias: wish.alias?.trim() || source?.alias,
    prompt: layer.prompt,
    branchName: layer.branch ?? repository?.defaultBranch ?? source?.branchName,
    perpetual: wish.perpetual ?? false,
    envBundles: settings.envBundles ?? [],
    permissionMode: settings.permissionMode,
    model: settings.model,
    ...(source ? { sandboxPath: source.sandboxPath } : {}),
    ...(source && wish.resumeAgentSession ? { conversationOf: conversationLeftBy(store, source) } : {}),
    ...wish.extra,
  });
  // Marked only once the new pod exists. From then on resumablePod refuses the source, so one
  // folder is not handed to two successors.
  if (source) pods(store).change(source.id, { resumedByPodKey: pod.podKey });
  return pod;
}

function resumablePod({ store }: Backend, org: OrganizationRecord, podKey: string): PodRecord {
  const source = podByKey(store, org.id, podKey);
  if (!source) throw notFound(`Pod "${podKey}"`);
  if (isLive(source)) throw problem('FAILED_PRECONDITION', 'The pod still runs');
  if (source.resumedByPodKey) throw problem('ALREADY_EXISTS', 'This pod has already been resumed');
  return source;
}

/**
 * Pods that have ended do not count, so the source of a resumed pod takes no place in the plan.
 */
function requireQuota({ store }: Backend, org: OrganizationRecord): void {
  if (org.subscriptionStatus === 'frozen') throw problem('SUBSCRIPTION_FROZEN', 'The subscription is frozen');
  const { maxConcurrentPods } = planOf(org);
  const live = pods(store).filter((pod) => pod.orgId === org.id && isLive(pod)).length;
  if (isFull(maxConcurrentPods, live)) {
    throw problem(
      'CONCURRENT_POD_QUOTA_EXCEEDED',
      `The plan allows ${maxConcurrentPods} pods at a time. End one of them, or choose a larger plan.`,
    );
  }
}

/** The wished-for runner, or the one with the most room. */
function chooseRunner(
  { store }: Backend,
  org: OrganizationRecord,
  agentSlug: string,
  wished: bigint | undefined,
): RunnerRecord {
  // A runner that lists no agents is taken to offer every one.
  const offers = (runner: RunnerRecord) =>
    runner.availableAgents.length === 0 || runner.availableAgents.includes(agentSlug);
  // Places left: 5 allowed and 3 live pods give 2. Zero or less means full.
  const room = (runner: RunnerRecord) => runner.maxConcurrentPods - livePodsOn(store, runner.id);
  if (wished !== undefined) {
    const runner = runners(store).get(wished);
    // A runner of another organization gets the same answer as one that does not exist.
    if (runner?.organizationId !== org.id) throw notFound('Runner');
    if (runner.status !== 'online' || !runner.isEnabled) {
      throw problem('FAILED_PRECONDITION', `Runner ${runner.nodeId} is not available`);
    }
    if (!offers(runner)) throw invalid(`Runner ${runner.nodeId} has no agent "${agentSlug}"`);
    if (room(runner) <= 0) throw problem('RESOURCE_EXHAUSTED', `Runner ${runner.nodeId} is full`);
    return runner;
  }
  // Sorted by falling room, such as 3, 2, 0, so when the first has none, no other has any either.
  const [best] = runners(store)
    .filter(
      (runner) =>
        runner.organizationId === org.id && runner.status === 'online' && runner.isEnabled && offers(runner),
    )
    .sort((one, other) => room(other) - room(one));
  if (!best) throw problem('FAILED_PRECONDITION', `No runner with the agent "${agentSlug}" is online`);
  if (room(best) <= 0) throw problem('RESOURCE_EXHAUSTED', 'Every runner is full');
  return best;
}

/**
 * An id wins over a slug, which is then not even looked up. Either way the result goes through
 * visibleRepository with the user's id, so a slug found in the organization is not enough by
 * itself.
 */
function repositoryOf(
  { store }: Backend,
  org: OrganizationRecord,
  user: UserRecord,
  id: bigint | undefined,
  slug: string | undefined,
): RepositoryRecord | undefined {
  // An empty slug counts as naming no repository, and the caller then falls back to the source's.
  if (id === undefined && !slug) return undefined;
  const named = id ?? repositoryBySlug(store, org.id, slug!)?.id;
  if (named === undefined) throw notFound(`Repository "${slug}"`);
  return visibleRepository(store, org.id, user.id, named);
}
