// What windows write into the core's caches and read from them: the core's method, and the cache and its method that
// serve it. `AppState` gets one method for each entry.

import type { MethodNames } from '@corvantile/state/records/method-names.ts';
import type { Caches } from './caches.ts';

/** Such as "pods.applyFetchedPods" for the method of `caches.pods`. */
type CacheMethod = {
  [Cache in keyof Caches & string]: `${Cache}.${MethodNames<Caches[Cache]> & string}`;
}[keyof Caches & string];

export type CacheMethodTable = Readonly<Record<string, CacheMethod>>;

type MethodAt<Path extends CacheMethod> =
  Path extends `${infer Cache extends keyof Caches & string}.${infer Name}`
    ? Caches[Cache][Name & keyof Caches[Cache]]
    : never;

/** The methods that stand for a table of reads. */
export type CacheReads<Table extends CacheMethodTable> = { [Name in keyof Table]: MethodAt<Table[Name]> };

/** The methods that stand for a table of writes: they return nothing, and throw when the write fails. */
export type CacheWrites<Table extends CacheMethodTable> = {
  [Name in keyof Table]: MethodAt<Table[Name]> extends (...args: infer Args) => unknown
    ? (...args: Args) => void
    : never;
};

/** Calls the method of the caches that are there now: another user or organisation has others. */
export function callCache(caches: Caches, path: CacheMethod, args: readonly unknown[]): unknown {
  const [cacheName, methodName] = path.split('.') as [keyof Caches, string];
  const cache = caches[cacheName] as unknown as Record<string, (...args: readonly unknown[]) => unknown>;
  return cache[methodName]!(...args);
}

/**
 * Where the method of a cache takes `askedAt`, that is when the window sent the request whose reply it passes on:
 * changes that events have reported since are kept.
 */
export const CACHE_WRITES = {
  appPodApplyFetchedPods: 'pods.applyFetchedPods',
  appPodApplyAppendedPods: 'pods.applyAppendedPods',
  appPodInsertCreated: 'pods.insertCreated',
  appPodMarkTerminated: 'pods.markTerminated',
  appPodPatchPerpetual: 'pods.patchPerpetual',

  appRunnerApplyFetched: 'runners.applyFetched',
  appRunnerApplyFetchedAvailable: 'runners.applyFetchedAvailable',
  appRunnerApplyFetchedCurrent: 'runners.applyFetchedCurrent',
  appRunnerSetCurrent: 'runners.setCurrent',
  appRunnerPatch: 'runners.patch',
  appRunnerRemove: 'runners.remove',

  appChannelApplyFetchedChannels: 'channels.applyFetchedChannels',
  appChannelApplyFetchedChannel: 'channels.applyFetchedChannel',
  appChannelApplyFetchedMessages: 'channels.applyFetchedMessages',
  appChannelApplyFetchedMessagesPrepend: 'channels.applyFetchedMessagesPrepend',
  appChannelApplyFetchedMembers: 'channels.applyFetchedMembers',
  appChannelApplyFetchedPods: 'channels.applyFetchedPods',
  appChannelInsertChannel: 'channels.insertChannel',
  appChannelInsertMessage: 'channels.insertMessage',
  appChannelApplyMessageEdited: 'channels.applyMessageEdited',
  appChannelRemoveMessage: 'channels.removeMessage',
  appChannelRemoveMember: 'channels.removeMember',
  appChannelPatchMemberCount: 'channels.patchMemberCount',
  appChannelReplacePods: 'channels.replacePods',
  appChannelReplaceUnreadCounts: 'channels.replaceUnreadCounts',
  appChannelClearUnread: 'channels.clearUnread',
  appChannelAdvanceLastRead: 'channels.advanceLastRead',
  appSetCurrentChannel: 'channels.setCurrentChannel',
  appSetCurrentUser: 'channels.setCurrentUser',

  appAutopilotApplyFetchedControllers: 'autopilot.applyFetchedControllers',
  appAutopilotApplyFetchedCurrentController: 'autopilot.applyFetchedCurrentController',
  appAutopilotApplyFetchedIterations: 'autopilot.applyFetchedIterations',
  appAutopilotInsertController: 'autopilot.insertController',
  appAutopilotPatchController: 'autopilot.patchController',
  appAutopilotRemoveControllerProto: 'autopilot.removeController',
  appAutopilotSetCurrentControllerProto: 'autopilot.setCurrentController',
  appAutopilotAppendIteration: 'autopilot.appendIteration',
  appAutopilotUpdateThinkingProto: 'autopilot.updateThinking',

  appMeshReplaceTopology: 'mesh.replaceTopology',

  blockstoreApplyRemoteOp: 'blocks.applyRemoteOp',
  blockstoreProjectLocalOps: 'blocks.projectLocalOps',
  blockstoreUpsertBlocks: 'blocks.upsertBlocks',
  blockstoreUpsertRefs: 'blocks.upsertRefs',
  blockstoreUpsertWorkspace: 'blocks.upsertWorkspace',
  blockstoreReplaceWorkspaces: 'blocks.replaceWorkspaces',
  blockstoreSetLastOpId: 'blocks.setLastOpId',
} as const satisfies CacheMethodTable;

export const CACHE_READS = {
  appGetPodProto: 'pods.getPodBytes',
  appRunnersProto: 'runners.runnersBytes',
  appAvailableRunnersProto: 'runners.availableRunnersBytes',
  appCurrentRunnerProto: 'runners.currentRunnerSnapshot',
  appChannelMessagesJson: 'channels.messagesJson',
  appChannelPodsJson: 'channels.podsJson',
  appChannelUnreadCountsJson: 'channels.unreadCountsJson',
  appChannelMentionCountsJson: 'channels.mentionCountsJson',
  // Makes the channel the current one as well.
  appSelectChannel: 'channels.selectChannel',
  appAutopilotControllersProto: 'autopilot.controllersBytes',
  appAutopilotIterationsProto: 'autopilot.iterationsBytes',
  appGetMeshNodeJson: 'mesh.getNodeJson',
} as const satisfies CacheMethodTable;
