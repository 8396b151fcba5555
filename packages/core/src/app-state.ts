// The core: session, caches, realtime connection, relay connections and this machine's runner behind one object.
// Every method that stands on this class is offered to windows; what they must not reach is in `CoreForHost`. Methods
// that only pass a call on come from tables: `cache-methods.ts` to the caches, `connect-bridges.ts` to the service.

import { fromBinary } from '@bufbuild/protobuf';
import {
  ApplySessionRequestSchema,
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
import { fromProtoOrganization, userFromProto } from '@corvantile/state/session/session-records.ts';
import { CACHE_READS, CACHE_WRITES, type CacheReads, type CacheWrites, callCache } from './cache-methods.ts';
import { type BridgeName, CONNECT_BRIDGES } from './connect-bridges.ts';
import { CoreForHost } from './core-for-host.ts';
import { EXTERNAL_CACHE_METHODS, ExternalMethods } from './external-methods.ts';
import type { LocalRunnerStatus } from './local-runner/local-runner.ts';
import type { ByteValues, NativeCore } from './native-core.ts';
import { lifetimeOf } from './session/session.ts';

/**
 * Gives each name in the bridge table a typed method. Requests and replies are encoded messages.
 */
type ConnectBridges = {
  [Name in BridgeName]: (request: ByteValues, draftId?: string) => Promise<Uint8Array>;
};

// What the static block below adds to the class.
export interface AppState
  extends ConnectBridges,
    CacheWrites<typeof CACHE_WRITES>,
    CacheReads<typeof CACHE_READS>,
    CacheReads<typeof EXTERNAL_CACHE_METHODS>,
    Pick<ExternalMethods, keyof ExternalMethods> {}

/**
 * The interface of the same name merges with this class and declares the methods that the static
 * block adds. The compiler doesn't check that the block really adds them, so a new table has to be
 * named in both places.
 */
export class AppState extends CoreForHost implements NativeCore {
  /**
   * Runs once, when the class is defined, so the prototype is complete before the first instance
   * exists.
   */
  static {
    const add = (name: string, method: (this: AppState, ...args: never[]) => unknown) => {
      // A property defined this way can be neither overwritten nor defined anew, so a name that
      // stands in two tables throws when the module loads. A name that the class body also uses
      // would replace the method there, so the tables must keep to names of their own.
      Object.defineProperty(AppState.prototype, name, { value: method });
    };
    for (const { name, service, method } of CONNECT_BRIDGES) {
      // A `function` and not an arrow, because `this` has to be the instance on which the method
      // is called. `userSearchUsersConnect`, for example, ends in a call of `SearchUsers` on
      // `proto.user.v1.UserService`.
      add(name, function (request: ByteValues, draftId?: string) {
        return this.callService(service, method, toBytes(request), draftId);
      });
    }
    // Writes return nothing, whatever the cache's method gives back; the reads below pass its
    // result on.
    for (const [name, path] of Object.entries(CACHE_WRITES)) {
      add(name, function (...args) {
        callCache(this.caches, path, args);
      });
    }
    for (const [name, path] of Object.entries({ ...CACHE_READS, ...EXTERNAL_CACHE_METHODS })) {
      add(name, function (...args) {
        return callCache(this.caches, path, args);
      });
    }
    // Copies the methods of `ExternalMethods`, which then run with this object as `this`. Its
    // `constructor` is left out, as it would take the place of this class's own. Only what stands
    // on the prototype comes along, not fields that an instance would set up.
    const { constructor: _, ...external } = Object.getOwnPropertyDescriptors(ExternalMethods.prototype);
    Object.defineProperties(AppState.prototype, external);
  }

  // Session. ----------------------------------------------------------------------------------------------------

  /** Restores the stored session, once for all windows; afterwards gives the current one. */
  async authBootstrap(): Promise<string> {
    // Only an authenticated result is completed with the user and the organisation, both read from
    // the session after the wait. Any other result goes out as it is.
    const restored = await this.session.restore();
    return JSON.stringify(
      restored.kind === 'authenticated'
        ? { ...restored, user: this.session.user, current_org: this.session.currentOrg }
        : restored,
    );
  }

  async authLogin(email: string, password: string): Promise<string> {
    // The session must have taken the reply in before its user is read below. Lifetimes have to be
    // plain numbers, since `JSON.stringify` throws on a bigint.
    const reply = await this.session.signIn(email, password);
    return JSON.stringify({
      token: reply.token,
      refresh_token: reply.refreshToken,
      expires_in: lifetimeOf(reply),
      user: this.session.user,
    });
  }

  async authRefreshToken(): Promise<string> {
    const { token, refreshToken, expiresIn } = await this.session.renew();
    return JSON.stringify({ token, refresh_token: refreshToken, expires_in: expiresIn });
  }

  authApplySessionProto(request: ByteValues): Promise<void> {
    const { token, refreshToken, user } = decodeMessage(ApplySessionRequestSchema, request);
    // A request may come without a user; the session then gets undefined and not a converted empty
    // record.
    return this.session.apply(token, refreshToken, user && userFromProto(user));
  }

  authLogout(): Promise<void> {
    return this.session.signOut();
  }

  authClearSession(): Promise<void> {
    return this.session.clear();
  }

  authGetToken(): string {
    return this.session.token;
  }

  authGetExpiresAt(): number | null {
    return this.session.expiresAt ?? null;
  }

  authGetCurrentUserJson(): string {
    // Without a user this is an empty string and not `null`, so callers have to test for it before
    // parsing: `JSON.parse('')` throws. The current organisation follows the same rule.
    return this.session.user ? JSON.stringify(this.session.user) : '';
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

  authSetOrganizationsProto(request: ByteValues): Promise<void> {
    const { items } = decodeMessage(SetOrganizationsRequestSchema, request);
    return this.session.setOrganizations(items.map((org) => fromProtoOrganization(org)));
  }

  authSetCurrentOrgProto(request: ByteValues): Promise<void> {
    const { org } = decodeMessage(SetCurrentOrgRequestSchema, request);
    // Where the conversion gives nothing, the session is told null, which stands for no current
    // organisation.
    return this.session.setCurrentOrg(fromProtoOrganization(org) ?? null);
  }

  // What autopilot controllers have thought. --------------------------------------------------------------------

  appAutopilotThinkingJson(controllerKey: string): string {
    // An empty string says that the cache has nothing for this controller, here and in the history
    // below.
    return this.caches.autopilot.getThinkingJson(controllerKey) ?? '';
  }

  appAutopilotThinkingHistoryJson(controllerKey: string): string {
    return this.caches.autopilot.getThinkingHistoryJson(controllerKey) ?? '';
  }

  // Single calls of the service. --------------------------------------------------------------------------------

  /** The current organisation's mesh as a `ReplaceTopologyRequest`, the form in which caches take it. */
  async meshFetchTopology(): Promise<Uint8Array> {
    const request = encodeMessage(GetMeshTopologyRequestSchema, { orgSlug: this.orgSlug });
    const reply = await this.callService('proto.mesh.v1.MeshService', 'GetMeshTopology', request);
    // The reply is decoded and wrapped in the other message, but not stored: the caller passes the
    // bytes on to a cache.
    return encodeMessage(ReplaceTopologyRequestSchema, { topology: fromBinary(MeshTopologySchema, reply) });
  }

  /** The file's address. */
  async fileUploadFile(content: ByteValues, filename: string, contentType: string): Promise<string> {
    const about = encodeMessage(UploadFileRequestSchema, { orgSlug: this.orgSlug, filename, contentType });
    // The fields of an encoded message may stand in any order, so the file's bytes can follow the
    // other fields as separate parts. Together the parts form one `UploadFileRequest`.
    const file = bytesField(UploadFileRequestSchema.field.content, toBytes(content));
    const reply = await this.callService('proto.file.v1.FileService', 'UploadFile', [about, ...file]);
    return fromBinary(UploadFileResponseSchema, reply).url;
  }

  /**
   * The request arrives encoded and the reply goes back undecoded, so the caller needs the schema
   * for both.
   */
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

  /** Called on every resume and window focus: renews what may have gone stale meanwhile. */
  eventsNudge(): void {
    // The session is looked at first, as both kinds of connection depend on its token. Nothing is
    // awaited, so the nudges don't wait for a renewal to finish.
    this.session.renewIfDue();
    this.events.nudge();
    this.relays.nudge();
  }

  eventsUnsubscribe(id: number): void {
    this.events.unsubscribe(id);
  }

  // Relay connections. ------------------------------------------------------------------------------------------

  async relayUnsubscribe(podKey: string, coreSubId: string): Promise<void> {
    // Takes off the one subscriber with this id. `relayDisconnect` names no subscriber and
    // concerns the pod's connection as a whole.
    this.relays.unsubscribe(podKey, coreSubId);
  }

  async relayDisconnect(podKey: string): Promise<void> {
    this.relays.disconnect(podKey);
  }

  async relayDisconnectAll(): Promise<void> {
    this.relays.disconnectAll();
  }

  async relaySend(podKey: string, data: string | ByteValues): Promise<void> {
    // Awaited, so that a failure to pass the input on reaches the caller.
    await this.relays.input(podKey, data);
  }

  async relaySendResize(podKey: string, cols: number, rows: number): Promise<void> {
    // The last argument is all that differs between this and `relayForceResize`: false for an
    // ordinary change of size, true for a forced one.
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

  localRunnerIsInstalled(): Promise<boolean> {
    return this.localRunner.isInstalled();
  }

  localRunnerInstallBinary(releaseUrl: string, expectedSha256: string): Promise<void> {
    return this.localRunner.install(releaseUrl, expectedSha256);
  }

  async localRunnerIsRegistered(): Promise<boolean> {
    // Null is the one sign of a machine that isn't registered. The registration is asked for on
    // each call, so a change shows up without a restart of the core.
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

  localRunnerServiceStatus(): Promise<LocalRunnerStatus> {
    return this.localRunner.serviceStatus();
  }
}
