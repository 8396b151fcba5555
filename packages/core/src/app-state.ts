// The core: session, caches, realtime connection, relay connections and this machine's runner behind one object.
// Every method that stands on this class is offered to windows; what they must not reach is in `CoreForHost`.

import { fromBinary, toBinary } from '@bufbuild/protobuf';
import { LoginResponseSchema, RefreshTokenResponseSchema, UserSchema } from '@corvantile/schema/auth';
import {
  ApplySessionRequestSchema,
  BootstrapResultSchema,
  OrganizationsListSchema,
  SetCurrentOrgRequestSchema,
  SetOrganizationsRequestSchema,
} from '@corvantile/schema/auth_state';
import { UploadFileRequestSchema, UploadFileResponseSchema } from '@corvantile/schema/file';
import {
  GetMeshTopologyRequestSchema,
  GetTicketPodsRequestSchema,
  GetTicketPodsResponseSchema,
  MeshTopologySchema,
} from '@corvantile/schema/mesh';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { bytesField, decodeMessage, encodeMessage, toBytes } from '@corvantile/state/messages/encoded.ts';
import {
  fromProtoOrganization,
  orgToProto,
  userFromProto,
  userToProto,
} from '@corvantile/state/session/session-records.ts';
import {
  catchUp,
  ensureDefaultWorkspace,
  loadSubtree,
  loadTypeDefs,
  loadWorkspaces,
} from './blocks/block-loader.ts';
import { type BridgeName, CONNECT_BRIDGES } from './connect-bridges.ts';
import { CoreForHost } from './core-for-host.ts';
import type { LocalRunnerStatus } from './local-runner/local-runner.ts';
import type { ByteValues, NativeCore } from './native-core.ts';
import { lifetimeOf } from './session/session.ts';

type ConnectBridges = { [Name in BridgeName]: (request: ByteValues) => Promise<Uint8Array> };

// The static block below gives the class every bridge of the table.
export interface AppState extends ConnectBridges {}

// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the table names exactly what the block defines
export class AppState extends CoreForHost implements NativeCore {
  static {
    for (const { name, service, method } of CONNECT_BRIDGES) {
      AppState.prototype[name] = function (this: AppState, request) {
        return this.callService(service, method, toBytes(request));
      };
    }
  }

  // Session. ----------------------------------------------------------------------------------------------------

  /** Restores the stored session, once for all windows; afterwards tells who is signed in now. */
  async authBootstrap(): Promise<string> {
    const restored = await this.session.restore();
    return JSON.stringify(
      restored.kind === 'authenticated'
        ? { ...restored, user: this.session.user, current_org: this.session.currentOrg }
        : restored,
    );
  }

  async authBootstrapProto(): Promise<Uint8Array> {
    const restored = await this.session.restore();
    const { user, currentOrg } = this.session;
    return encodeMessage(BootstrapResultSchema, {
      kind: restored.kind,
      cleanupReason: restored.kind === 'anonymous_after_cleanup' ? restored.reason : undefined,
      user: user ? userToProto(user) : undefined,
      currentOrg: currentOrg ? orgToProto(currentOrg) : undefined,
    });
  }

  async authLogin(email: string, password: string): Promise<string> {
    const reply = await this.session.signIn(email, password);
    return JSON.stringify({
      token: reply.token,
      refresh_token: reply.refreshToken,
      expires_in: lifetimeOf(reply),
      user: this.session.user,
    });
  }

  async authLoginProto(email: string, password: string): Promise<Uint8Array> {
    return toBinary(LoginResponseSchema, await this.session.signIn(email, password));
  }

  async authRefreshToken(): Promise<string> {
    const { token, refreshToken, expiresIn } = await this.session.renew();
    return JSON.stringify({ token, refresh_token: refreshToken, expires_in: expiresIn });
  }

  async authRefreshTokenProto(): Promise<Uint8Array> {
    const { token, refreshToken, expiresIn = 0 } = await this.session.renew();
    return encodeMessage(RefreshTokenResponseSchema, { token, refreshToken, expiresIn: BigInt(expiresIn) });
  }

  authApplySessionProto(request: ByteValues): Promise<void> {
    const { token, refreshToken, user } = decodeMessage(ApplySessionRequestSchema, request);
    return this.session.apply(token, refreshToken, user && userFromProto(user));
  }

  authLogout(): Promise<void> {
    return this.session.signOut();
  }

  authClearSession(): Promise<void> {
    return this.session.clear();
  }

  authIsAuthenticated(): boolean {
    return this.session.isSignedIn;
  }

  authGetToken(): string {
    return this.session.token;
  }

  authGetExpiresAt(): number | null {
    return this.session.expiresAt ?? null;
  }

  authGetCurrentUserJson(): string {
    return this.session.user ? JSON.stringify(this.session.user) : '';
  }

  authGetCurrentUserProto(): Uint8Array {
    return this.session.user ? toBinary(UserSchema, userToProto(this.session.user)) : new Uint8Array();
  }

  authGetCurrentOrgJson(): string {
    return this.session.currentOrg ? JSON.stringify(this.session.currentOrg) : '';
  }

  authGetOrganizationsJson(): string {
    return JSON.stringify(this.session.organizations);
  }

  async authFetchOrganizations(): Promise<string> {
    return JSON.stringify(await this.session.fetchOrganizations());
  }

  async authFetchOrganizationsProto(): Promise<Uint8Array> {
    return encodeMessage(OrganizationsListSchema, {
      items: (await this.session.fetchOrganizations()).map(orgToProto),
    });
  }

  authSetOrganizationsProto(request: ByteValues): Promise<void> {
    const { items } = decodeMessage(SetOrganizationsRequestSchema, request);
    return this.session.setOrganizations(items.map((org) => fromProtoOrganization(org)));
  }

  authSetCurrentOrgProto(request: ByteValues): Promise<void> {
    const { org } = decodeMessage(SetCurrentOrgRequestSchema, request);
    return this.session.setCurrentOrg(fromProtoOrganization(org) ?? null);
  }

  async authSwitchOrg(slug: string): Promise<string> {
    const org = this.session.organizations.find((candidate) => candidate.slug === slug);
    if (!org) throw new Error(`You do not belong to an organisation "${slug}".`);
    await this.session.setCurrentOrg(org);
    return JSON.stringify(org);
  }

  // Pods and runners. -------------------------------------------------------------------------------------------

  // `askedAt`: when the window sent the request. What events told since is kept.
  appPodApplyFetchedPods(reply: ByteValues, askedAt?: number): void {
    this.caches.pods.applyFetchedPods(reply, askedAt);
  }

  appPodApplyAppendedPods(reply: ByteValues, askedAt?: number): void {
    this.caches.pods.applyAppendedPods(reply, askedAt);
  }

  appPodInsertCreated(request: ByteValues): void {
    this.caches.pods.insertCreated(request);
  }

  appPodMarkTerminated(request: ByteValues): void {
    this.caches.pods.markTerminated(request);
  }

  appPodPatchPerpetual(request: ByteValues): void {
    this.caches.pods.patchPerpetual(request);
  }

  appPodRemove(podKey: string): void {
    this.caches.pods.remove(podKey);
  }

  appPodsJson(): string {
    return this.caches.pods.podsJson();
  }

  appGetPodJson(podKey: string): string | null {
    return this.caches.pods.getPodJson(podKey);
  }

  appGetPodProto(podKey: string): Uint8Array {
    return this.caches.pods.getPodBytes(podKey);
  }

  appRunnerApplyFetched(reply: ByteValues, askedAt?: number): void {
    this.caches.runners.applyFetched(reply, askedAt);
  }

  appRunnerApplyFetchedAvailable(reply: ByteValues, askedAt?: number): void {
    this.caches.runners.applyFetchedAvailable(reply, askedAt);
  }

  appRunnerApplyFetchedCurrent(reply: ByteValues, askedAt?: number): void {
    this.caches.runners.applyFetchedCurrent(reply, askedAt);
  }

  appRunnerSetCurrent(request: ByteValues): void {
    this.caches.runners.setCurrent(request);
  }

  appRunnerPatch(request: ByteValues): void {
    this.caches.runners.patch(request);
  }

  appRunnerRemove(request: ByteValues): void {
    this.caches.runners.remove(request);
  }

  appRunnersJson(): string {
    return this.caches.runners.runnersJson();
  }

  appRunnersProto(runnerId?: number): Uint8Array {
    return this.caches.runners.runnersBytes(runnerId);
  }

  appAvailableRunnersJson(): string {
    return this.caches.runners.availableRunnersJson();
  }

  appAvailableRunnersProto(runnerId?: number): Uint8Array {
    return this.caches.runners.availableRunnersBytes(runnerId);
  }

  appCurrentRunnerJson(): string | null {
    return this.caches.runners.currentRunnerJson();
  }

  appCurrentRunnerProto(): Uint8Array {
    return this.caches.runners.currentRunnerSnapshot();
  }

  // Channels. ---------------------------------------------------------------------------------------------------

  appChannelApplyFetchedChannels(reply: ByteValues): void {
    this.caches.channels.applyFetchedChannels(reply);
  }

  appChannelApplyFetchedChannel(reply: ByteValues): void {
    this.caches.channels.applyFetchedChannel(reply);
  }

  appChannelApplyFetchedMessages(channelId: number, reply: ByteValues, askedAt?: number): void {
    this.caches.channels.applyFetchedMessages(channelId, reply, askedAt);
  }

  appChannelApplyFetchedMessagesPrepend(channelId: number, reply: ByteValues, askedAt?: number): void {
    this.caches.channels.applyFetchedMessagesPrepend(channelId, reply, askedAt);
  }

  appChannelApplyFetchedMembers(channelId: number, reply: ByteValues): void {
    this.caches.channels.applyFetchedMembers(channelId, reply);
  }

  appChannelApplyFetchedPods(channelId: number, reply: ByteValues): void {
    this.caches.channels.applyFetchedPods(channelId, reply);
  }

  appChannelInsertChannel(request: ByteValues): void {
    this.caches.channels.insertChannel(request);
  }

  appChannelInsertMessage(request: ByteValues): void {
    this.caches.channels.insertMessage(request);
  }

  appChannelApplyMessageEdited(request: ByteValues): void {
    this.caches.channels.applyMessageEdited(request);
  }

  appChannelRemoveMessage(channelId: number, messageId: number): void {
    this.caches.channels.removeMessage(channelId, messageId);
  }

  appChannelReplaceMembers(request: ByteValues): void {
    this.caches.channels.replaceMembers(request);
  }

  appChannelRemoveMember(request: ByteValues): void {
    this.caches.channels.removeMember(request);
  }

  appChannelPatchMemberCount(request: ByteValues): void {
    this.caches.channels.patchMemberCount(request);
  }

  appChannelReplacePods(request: ByteValues): void {
    this.caches.channels.replacePods(request);
  }

  appChannelReplaceUnreadCounts(request: ByteValues, askedAt?: number): void {
    this.caches.channels.replaceUnreadCounts(request, askedAt);
  }

  appChannelClearUnread(channelId: number): void {
    this.caches.channels.clearUnread(channelId);
  }

  appChannelAdvanceLastRead(channelId: number, messageId: number): void {
    this.caches.channels.advanceLastRead(channelId, messageId);
  }

  appSelectChannel(channelId: number | null): string | null {
    return this.caches.channels.selectChannel(channelId);
  }

  appSetCurrentChannel(channelId: number | null): void {
    this.caches.channels.setCurrentChannel(channelId);
  }

  appSetCurrentUser(userId: number | null): void {
    this.caches.channels.setCurrentUser(userId);
  }

  appChannelsJson(): string {
    return this.caches.channels.channelsJson();
  }

  appChannelMessagesJson(channelId: number, sinceId?: number): string {
    return this.caches.channels.messagesJson(channelId, sinceId);
  }

  appChannelPodsJson(channelId: number): string {
    return this.caches.channels.podsJson(channelId);
  }

  appChannelUnreadCountsJson(): string {
    return this.caches.channels.unreadCountsJson();
  }

  appChannelMentionCountsJson(): string {
    return this.caches.channels.mentionCountsJson();
  }

  appChannelGetLastReadId(channelId: number): number {
    return this.caches.channels.getLastReadId(channelId);
  }

  // Autopilot and mesh. -----------------------------------------------------------------------------------------

  appAutopilotApplyFetchedControllers(reply: ByteValues, askedAt?: number): void {
    this.caches.autopilot.applyFetchedControllers(reply, askedAt);
  }

  appAutopilotApplyFetchedCurrentController(reply: ByteValues, askedAt?: number): void {
    this.caches.autopilot.applyFetchedCurrentController(reply, askedAt);
  }

  appAutopilotApplyFetchedIterations(controllerKey: string, reply: ByteValues, askedAt?: number): void {
    this.caches.autopilot.applyFetchedIterations(controllerKey, reply, askedAt);
  }

  appAutopilotInsertController(request: ByteValues): void {
    this.caches.autopilot.insertController(request);
  }

  appAutopilotPatchController(request: ByteValues): void {
    this.caches.autopilot.patchController(request);
  }

  appAutopilotRemoveControllerProto(request: ByteValues): void {
    this.caches.autopilot.removeController(request);
  }

  appAutopilotSetCurrentControllerProto(request: ByteValues): void {
    this.caches.autopilot.setCurrentController(request);
  }

  appAutopilotAppendIteration(request: ByteValues): void {
    this.caches.autopilot.appendIteration(request);
  }

  appAutopilotUpdateThinkingProto(request: ByteValues): void {
    this.caches.autopilot.updateThinking(request);
  }

  appAutopilotControllersJson(): string {
    return this.caches.autopilot.controllersJson();
  }

  appAutopilotControllersProto(controllerKey?: string): Uint8Array {
    return this.caches.autopilot.controllersBytes(controllerKey);
  }

  appAutopilotIterationsJson(controllerKey: string): string {
    return this.caches.autopilot.getIterationsJson(controllerKey) ?? '[]';
  }

  appAutopilotIterationsProto(controllerKey: string): Uint8Array {
    return this.caches.autopilot.iterationsBytes(controllerKey);
  }

  appAutopilotThinkingJson(controllerKey: string): string {
    return this.caches.autopilot.getThinkingJson(controllerKey) ?? '';
  }

  appAutopilotThinkingHistoryJson(controllerKey: string): string {
    return this.caches.autopilot.getThinkingHistoryJson(controllerKey) ?? '';
  }

  appMeshReplaceTopology(request: ByteValues, askedAt?: number): void {
    this.caches.mesh.replaceTopology(request, askedAt);
  }

  appGetMeshNodeJson(podKey: string): string {
    return this.caches.mesh.getNodeJson(podKey);
  }

  /** The current organisation's mesh as a `ReplaceTopologyRequest`, the form in which caches take it. */
  async meshFetchTopology(): Promise<Uint8Array> {
    const request = encodeMessage(GetMeshTopologyRequestSchema, { orgSlug: this.orgSlug });
    const reply = await this.callService('proto.mesh.v1.MeshService', 'GetMeshTopology', request);
    return encodeMessage(ReplaceTopologyRequestSchema, { topology: fromBinary(MeshTopologySchema, reply) });
  }

  // Blocks. -----------------------------------------------------------------------------------------------------

  blockstoreApplyRemoteOp(request: ByteValues): void {
    this.caches.blocks.applyRemoteOp(request);
  }

  blockstoreProjectLocalOps(request: ByteValues): void {
    this.caches.blocks.projectLocalOps(request);
  }

  blockstoreUpsertBlocks(request: ByteValues): void {
    this.caches.blocks.upsertBlocks(request);
  }

  blockstoreUpsertRefs(request: ByteValues): void {
    this.caches.blocks.upsertRefs(request);
  }

  blockstoreUpsertWorkspace(request: ByteValues): void {
    this.caches.blocks.upsertWorkspace(request);
  }

  blockstoreReplaceWorkspaces(request: ByteValues): void {
    this.caches.blocks.replaceWorkspaces(request);
  }

  blockstoreSetLastOpId(workspaceId: string, opId: number): void {
    this.caches.blocks.setLastOpId(workspaceId, opId);
  }

  blockstoreLastOpId(workspaceId: string): number {
    return Number(this.caches.blocks.lastOpId(workspaceId));
  }

  blockstoreLastOpIdsJson(): string {
    return this.caches.blocks.lastOpIdsJson();
  }

  blockstoreWorkspacesJson(): string {
    return this.caches.blocks.workspacesJson();
  }

  blockstoreBlocksJson(): string {
    return this.caches.blocks.blocksJson();
  }

  blockstoreRefsJson(): string {
    return this.caches.blocks.refsJson();
  }

  blockstoreNestChildrenJson(): string {
    return this.caches.blocks.nestChildrenJson();
  }

  blockstoreBacklinksJson(): string {
    const { blocks } = this.caches;
    const targets = new Set(Object.values(blocks.refs).map((ref) => ref.to_id));
    const backlinks = [...targets].map((id) => [id, blocks.backlinks(id)] as const);
    return JSON.stringify(Object.fromEntries(backlinks.filter(([, refs]) => refs.length > 0)));
  }

  blockstoreGetBlockJson(id: string): string | null {
    return this.caches.blocks.getBlockJson(id);
  }

  blockstoreListChildrenJson(parentId: string): string {
    const { blocks } = this.caches;
    const refs = blocks.nestChildren(parentId).map((id) => blocks.ref(id)!);
    return JSON.stringify({ blocks: refs.map((ref) => blocks.block(ref.to_id)).filter(Boolean), refs });
  }

  blockstoreListBacklinksJson(targetId: string): string {
    const { blocks } = this.caches;
    return JSON.stringify({ refs: blocks.backlinks(targetId).map((id) => blocks.ref(id)) });
  }

  blockstoreTypeDefsJson(workspaceId: string): string {
    return JSON.stringify(this.caches.blockTypes.get(workspaceId) ?? []);
  }

  async blockstoreListWorkspaces(): Promise<string> {
    return JSON.stringify(await loadWorkspaces(this.caches.blocks, this.callBlocks, this.orgSlug));
  }

  async blockstoreEnsureDefaultWorkspace(): Promise<string> {
    return JSON.stringify(await ensureDefaultWorkspace(this.caches.blocks, this.callBlocks, this.orgSlug));
  }

  async blockstoreLoadSubtree(workspaceId: string, rootId: string): Promise<string> {
    const { blocks } = this.caches;
    return JSON.stringify(await loadSubtree(blocks, this.callBlocks, this.orgSlug, workspaceId, rootId));
  }

  async blockstoreLoadTypeDefs(workspaceId: string): Promise<string> {
    const { blockTypes } = this.caches;
    blockTypes.set(workspaceId, await loadTypeDefs(this.callBlocks, this.orgSlug, workspaceId));
    return this.blockstoreTypeDefsJson(workspaceId);
  }

  /** Gives the number of operations that were taken in. */
  blockstoreCatchup(workspaceId: string): Promise<number> {
    return catchUp(this.caches.blocks, this.callBlocks, this.orgSlug, workspaceId);
  }

  // Single calls of the service. --------------------------------------------------------------------------------

  /** The file's address. */
  async fileUploadFile(content: ByteValues, filename: string, contentType: string): Promise<string> {
    const about = encodeMessage(UploadFileRequestSchema, { orgSlug: this.orgSlug, filename, contentType });
    const file = bytesField(UploadFileRequestSchema.field.content, toBytes(content));
    const reply = await this.callService('proto.file.v1.FileService', 'UploadFile', [about, ...file]);
    return fromBinary(UploadFileResponseSchema, reply).url;
  }

  runnerAuthorizeRunner(request: ByteValues): Promise<Uint8Array> {
    return this.callService('proto.runner_api.v1.RunnerService', 'AuthorizeRunner', toBytes(request));
  }

  runnerGetAuthStatus(request: ByteValues): Promise<Uint8Array> {
    return this.callService('proto.runner_api.v1.RunnerService', 'GetRunnerAuthStatus', toBytes(request));
  }

  async ticketGetTicketPods(ticketSlug: string, activeOnly: boolean): Promise<string> {
    const request = encodeMessage(GetTicketPodsRequestSchema, {
      orgSlug: this.orgSlug,
      ticketSlug,
      activeOnly,
    });
    const reply = await this.callService('proto.mesh.v1.MeshService', 'GetTicketPods', request);
    const pods = fromBinary(GetTicketPodsResponseSchema, reply).pods.map((pod) => ({
      pod_key: pod.podKey,
      status: pod.status,
      agent_status: pod.agentStatus,
      started_at: pod.startedAt,
      runner_id: pod.runnerId === undefined ? undefined : Number(pod.runnerId),
    }));
    return JSON.stringify({ pods });
  }

  // Realtime events. --------------------------------------------------------------------------------------------

  eventsConnect(): void {
    this.events.connect();
  }

  eventsDisconnect(): void {
    this.events.disconnect();
  }

  /** Comes with every resume and window focus: whatever may have gone stale meanwhile is seen to. */
  eventsNudge(): void {
    this.session.renewIfDue();
    this.events.nudge();
    this.relays.nudge();
  }

  eventsUnsubscribe(id: number): void {
    this.events.unsubscribe(id);
  }

  eventsGetConnectionState(): string {
    return this.events.state;
  }

  eventsGetTick(): number {
    return this.events.count;
  }

  // Relay connections. ------------------------------------------------------------------------------------------

  async relayUnsubscribe(podKey: string, coreSubId: string): Promise<void> {
    this.relays.unsubscribe(podKey, coreSubId);
  }

  async relayDisconnect(podKey: string): Promise<void> {
    this.relays.disconnect(podKey);
  }

  async relayDisconnectAll(): Promise<void> {
    this.relays.disconnectAll();
  }

  async relaySend(podKey: string, data: string | ByteValues): Promise<void> {
    await this.relays.input(podKey, data);
  }

  async relaySendResize(podKey: string, cols: number, rows: number): Promise<void> {
    this.relays.resize(podKey, cols, rows, false);
  }

  async relayForceResize(podKey: string, cols: number, rows: number): Promise<void> {
    this.relays.resize(podKey, cols, rows, true);
  }

  async relaySendAcpCommand(podKey: string, command: string): Promise<void> {
    this.relays.agentCommand(podKey, command);
  }

  relayGetStatus(podKey: string): string {
    return this.relays.status(podKey);
  }

  relayIsRunnerDisconnected(podKey: string): boolean {
    return this.relays.isRunnerDisconnected(podKey);
  }

  relayGetPodSize(podKey: string): [cols: number, rows: number] | null {
    return this.relays.size(podKey);
  }

  // This machine's runner. --------------------------------------------------------------------------------------

  localRunnerHostTarget(): string {
    return this.localRunner.hostTarget();
  }

  localRunnerFallbackVersion(): string {
    return this.localRunner.release.version;
  }

  localRunnerBinaryPath(): string {
    return this.localRunner.programPath;
  }

  localRunnerIsInstalled(): Promise<boolean> {
    return this.localRunner.isInstalled();
  }

  localRunnerInstalledVersion(): Promise<string | null> {
    return this.localRunner.installedVersion();
  }

  localRunnerInstallBinary(releaseUrl: string, expectedSha256: string): Promise<void> {
    return this.localRunner.install(releaseUrl, expectedSha256);
  }

  async localRunnerIsRegistered(): Promise<boolean> {
    return (await this.localRunner.registration()) !== null;
  }

  async localRunnerLocalNodeId(): Promise<string | null> {
    return (await this.localRunner.registration())?.nodeId ?? null;
  }

  localRunnerRegister(token: string): Promise<void> {
    return this.localRunner.register(token);
  }

  localRunnerServiceInstall(): Promise<void> {
    return this.localRunner.installService();
  }

  localRunnerServiceStart(): Promise<void> {
    return this.localRunner.startService();
  }

  localRunnerServiceStop(): Promise<void> {
    return this.localRunner.stopService();
  }

  localRunnerServiceUninstall(): Promise<void> {
    return this.localRunner.uninstallService();
  }

  localRunnerServiceStatus(): Promise<LocalRunnerStatus> {
    return this.localRunner.serviceStatus();
  }
}
