// Part of the published interface of the service and state objects: pages and scripts outside this repository may call
// these methods. Inside it only tests do, since our own screens read the live records of `cache`. Don't remove or
// rename them.

import type { AutopilotCache } from '@corvantile/state/autopilot/autopilot-cache.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import type { ChannelCache } from '@corvantile/state/channel/channel-cache.ts';
import type { LoopCache } from '@corvantile/state/loop/loop-cache.ts';
import type { MeshCache } from '@corvantile/state/mesh/mesh-cache.ts';
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import type { PodCache } from '@corvantile/state/pod/pod-cache.ts';
import type { MethodNames } from '@corvantile/state/records/method-names.ts';
import type { RepositoryCache } from '@corvantile/state/repository/repository-cache.ts';
import type { RunnerCache } from '@corvantile/state/runner/runner-cache.ts';
import type { TicketCache } from '@corvantile/state/ticket/ticket-cache.ts';
import { askedAt } from './invoke.ts';
import { bridgedService } from './pass-through-services.ts';

/** By name: the method of the object's cache that serves it, or a function of its own. */
type MethodTable<Cache> = Readonly<Record<string, MethodNames<Cache> | ((...args: never[]) => unknown)>>;

/**
 * An entry that names a method of the cache takes that method's type, so `pods_json: 'podsJson'`
 * is typed as `PodCache['podsJson']`. An entry that is a function keeps its own type.
 */
type ExternalMethods<Cache, Table> = {
  readonly [Name in keyof Table]: Table[Name] extends keyof Cache ? Cache[Table[Name]] : Table[Name];
};

/**
 * A `function` and not an arrow, because `this` has to be the service object that the method is
 * called on. The cache is looked up at the call: when the base class is made no instance exists,
 * and a subclass sets its `cache` field only after the base constructor has run.
 */
const fromCache = (method: string) =>
  function (this: { cache: Record<string, (...args: unknown[]) => unknown> }, ...args: unknown[]) {
    // Calling through `this.cache` keeps the cache as the method's own `this`, which a detached
    // function would lose. The arguments pass unchanged, so a cache method that needs something
    // more than its caller gives must have a function in the table.
    return this.cache[method]!(...args);
  };

/** Gives a base class with the methods of a table, for classes that hold such a cache as `cache`. */
function servedBy<Cache>() {
  // Two calls are needed because TypeScript doesn't infer the remaining type arguments once one is
  // given: the first call fixes `Cache`, the second infers `Table`. `const` keeps entries as
  // literals such as 'podsJson'; as plain `string` they would no longer select a cache method's
  // type. Each call makes a new `Base`, so tables don't share a prototype.
  return <const Table extends MethodTable<Cache>>(table: Table) => {
    class Base {}
    for (const [name, entry] of Object.entries(table)) {
      const value = typeof entry === 'function' ? entry : fromCache(String(entry));
      Object.defineProperty(Base.prototype, name, { value });
    }
    // The cast tells the compiler of methods that were defined at run time. They are neither
    // enumerable nor writable: a subclass may declare a method of the same name, but assigning to
    // one on an instance throws in strict code.
    return Base as new () => ExternalMethods<Cache, Table>;
  };
}

/**
 * `get_pod_json('p')`, for example, runs `cache.getPodJson('p')` and returns its result.
 */
export const ExternalPodMethods = servedBy<PodCache>()({
  pods_json: 'podsJson',
  get_pod_json: 'getPodJson',
  pods_bytes: 'podsBytes',
  get_pod_bytes: 'getPodBytes',
});

export const ExternalRunnerMethods = servedBy<RunnerCache>()({
  runners_bytes: 'runnersBytes',
  available_runners_bytes: 'availableRunnersBytes',
  current_runner_bytes: 'currentRunnerBytes',
});

/**
 * The cache's names don't follow from the outer ones by a change of case: `get_messages_bytes` is
 * served by `messagesBytes`, and `channel_members_bytes` by `membersBytes`. Renaming a cache
 * method therefore means changing the value here and leaving the key.
 */
export const ExternalChannelMethods = servedBy<ChannelCache>()({
  channels_bytes: 'channelsBytes',
  current_channel_bytes: 'currentChannelBytes',
  get_messages_bytes: 'messagesBytes',
  get_last_message_bytes: 'lastMessageBytes',
  channel_members_bytes: 'membersBytes',
  channel_pods_bytes: 'podsBytes',
  unread_counts_bytes: 'unreadCountsBytes',
  mention_counts_json: 'mentionCountsJson',
  total_unread_count: 'totalUnreadCount',
  get_last_read_id: 'getLastReadId',
});

/**
 * The entries that replace or append go straight to the cache like the reading ones. Nothing in
 * this table passes the change on to the core.
 */
export const ExternalTicketMethods = servedBy<TicketCache>()({
  tickets_json: 'ticketsJson',
  board_columns_json: 'boardColumnsJson',
  labels_json: 'labelsJson',
  current_ticket_json: 'currentTicketJson',
  tickets_bytes: 'ticketsBytes',
  current_ticket_bytes: 'currentTicketBytes',
  board_columns_bytes: 'boardColumnsBytes',
  labels_bytes: 'labelsBytes',
  ticket_pods_bytes: 'ticketPodsBytes',
  filter_tickets: 'filterTickets',
  replace_board_columns: 'replaceBoardColumns',
  append_board_column_tickets: 'appendBoardColumnTickets',
  replace_cached_labels: 'replaceCachedLabels',
});

export const ExternalLoopMethods = servedBy<LoopCache>()({
  loops_json: 'loopsJson',
  runs_json: 'runsJson',
  current_loop_json: 'currentLoopJson',
  get_loop_by_slug_json: 'getLoopBySlugJson',
  loops_bytes: 'loopsBytes',
  runs_bytes: 'runsBytes',
  current_loop_bytes: 'currentLoopBytes',
  // Has a function of its own because the cache also needs the time of the request, and plain
  // forwarding would hand over the reply alone. It must stay a method with its own `this`, since
  // an arrow function couldn't reach the service's `cache`.
  apply_fetched_runs(this: { cache: LoopCache }, reply: EncodedMessage): void {
    this.cache.applyFetchedRuns(reply, askedAt(reply));
  },
});

/**
 * The JSON readers and the byte readers are named differently: `get_iterations_json` goes with
 * `iterations_bytes`, without the `get_`.
 */
export const ExternalAutopilotMethods = servedBy<AutopilotCache>()({
  controllers_json: 'controllersJson',
  current_controller_json: 'currentControllerJson',
  get_controller_by_pod_key_json: 'getControllerByPodKeyJson',
  get_iterations_json: 'getIterationsJson',
  get_thinking_json: 'getThinkingJson',
  get_thinking_history_json: 'getThinkingHistoryJson',
  controllers_bytes: 'controllersBytes',
  current_controller_bytes: 'currentControllerBytes',
  controller_by_pod_key_bytes: 'controllerByPodKeyBytes',
  iterations_bytes: 'iterationsBytes',
});

/**
 * Mixes two kinds of entries. The first two are answered from the cache; the bridged operations
 * are functions, which are installed as they are and send a request. As inherited methods they
 * also count as present for `withConnectFallback`, which therefore leaves them alone.
 */
export const ExternalMeshMethods = servedBy<MeshCache>()({
  topology_bytes: 'topologyBytes',
  clear_topology: 'clearTopology',
  ...bridgedService('mesh', [
    'getMeshTopologyConnect',
    'getTicketPodsConnect',
    'batchGetTicketPodsConnect',
    'createPodForTicketConnect',
  ]),
});

export const ExternalRepositoryMethods = servedBy<RepositoryCache>()({
  repositories_bytes: 'repositoriesBytes',
});

/**
 * The last two entries are functions that ignore their argument and don't touch the cache. Their
 * constant texts still parse to objects with the expected lists, so a caller can loop over them
 * without a check.
 */
export const ExternalBlockMethods = servedBy<BlockCache>()({
  workspaces_json: 'workspacesJson',
  blocks_json: 'blocksJson',
  refs_json: 'refsJson',
  nest_children_json: 'nestChildrenJson',
  last_op_ids_json: 'lastOpIdsJson',
  get_block_json: 'getBlockJson',
  /** 0 for a workspace that isn't loaded. */
  last_op_id: 'lastOpId',
  /** Always empty: read `nest_children_json` and the references. */
  list_children_json: (_parentId: string) => '{"blocks":[],"refs":[]}',
  /** Always empty: read the references. */
  list_backlinks_json: (_targetId: string) => '{"refs":[]}',
});
