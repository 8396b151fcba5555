// The part of the core that only the host reaches: the callbacks, and the core's end. Windows get the methods that
// `AppState` itself defines and none of these.

import { fromBinary } from '@bufbuild/protobuf';
import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import type { RunnerRelease } from '@corvantile/host-contract/runner-release.ts';
import { GetPodConnectionRequestSchema, PodConnectionInfoSchema } from '@corvantile/schema/pod';
import { GetMeRequestSchema, UserSchema, UserService } from '@corvantile/schema/user';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { parseServiceError } from '@corvantile/state/service-error/service-error.ts';
import { type CachedUser, userFromProto } from '@corvantile/state/session/session-records.ts';
import type { CallBlocks } from './blocks/block-loader.ts';
import { Caches } from './caches.ts';
import { callConnect, connectNetworkError } from './connect-transport.ts';
import { EventConnection } from './events/event-connection.ts';
import { LocalRunner } from './local-runner/local-runner.ts';
import type { CoreCallback, StreamCallback } from './native-core.ts';
import type { FindEndpoint } from './relay/pod-relay.ts';
import { RelayConnections } from './relay/relay-connections.ts';
import { Session } from './session/session.ts';
import { sessionKey } from './session/session-key.ts';
import { SessionVault } from './session/session-vault.ts';
import { systemKeyStore } from './session/system-key-store.ts';

export class CoreForHost {
  protected readonly apiUrl: string;
  protected readonly session: Session;
  protected readonly events: EventConnection;
  protected readonly relays: RelayConnections;
  protected readonly localRunner: LocalRunner;
  protected caches = new Caches();
  #userId: number | undefined;
  /**
   * The organisation in which each pod was first opened: the user may have switched to another one when its relay
   * fails.
   */
  readonly #podOrganizations = new Map<string, string>();
  #shownChannels: readonly number[] = [];
  #onSessionEnded = () => {};

  constructor(apiUrl: string, storageDir: string) {
    this.apiUrl = apiUrl;
    let key: Promise<Buffer> | undefined;
    const vault = new SessionVault(storageDir, apiUrl, () => {
      // A full disk may have room for it later.
      key ??= sessionKey(storageDir, systemKeyStore(storageDir)).catch((failure) => {
        key = undefined;
        throw failure;
      });
      return key;
    });
    this.session = new Session(apiUrl, vault, {
      changed: () => this.#sessionChanged(),
      ended: () => this.#onSessionEnded(),
      recovered: () => this.events.renew(),
    });
    this.events = new EventConnection(apiUrl, this.session, (event) => this.caches.takeIn(event));
    this.events.onStateChange((_error, state) => {
      if (state !== 'connected') return;
      this.caches.channels.forgetHiddenMessages();
      // The service is back: terminals may have to wait half a minute for their next attempt.
      this.relays.nudge();
    });
    this.relays = new RelayConnections((...failure) => this.#findPod(...failure));
    this.localRunner = new LocalRunner(apiUrl, storageDir);
    // Ready, as a rule, by the time the first window asks.
    void this.session.restore();
  }

  authIsSignedOut(): boolean {
    return this.session.isSignedOut;
  }

  authOnEnded(callback: () => void): void {
    this.#onSessionEnded = callback;
  }

  authReplacementOf(token: string): Promise<string | undefined> {
    return this.session.replacementOf(token);
  }

  async accountOf(token: string): Promise<CachedUser> {
    const { typeName, method } = UserService;
    const request = encodeMessage(GetMeRequestSchema, {});
    const reply = await callConnect({ apiUrl: this.apiUrl, token }, typeName, method.getMe.name, request);
    return userFromProto(fromBinary(UserSchema, reply));
  }

  appShowChannels(channelIds: readonly number[]): void {
    this.#shownChannels = channelIds;
    this.caches.channels.setShownChannels(channelIds);
  }

  appChannelReadState(): Uint8Array {
    return this.caches.channels.readStateBytes();
  }

  runnerRelease(): RunnerRelease {
    return this.localRunner.release;
  }

  runnerRegistration(): Promise<RunnerRegistration | null> {
    return this.localRunner.registration();
  }

  eventsSubscribeAll(callback: StreamCallback<string>): number {
    return this.events.subscribe(callback);
  }

  eventsOnConnectionStateChange(callback: CoreCallback<string>): number {
    return this.events.onStateChange(callback);
  }

  async relaySubscribe(
    podKey: string,
    coreSubId: string,
    url: string,
    token: string,
    onOutput: StreamCallback<Uint8Array>,
    onStatus: CoreCallback<string>,
    onAcp: CoreCallback<string>,
    onBound: CoreCallback<number>,
    leaseId: string,
  ): Promise<void> {
    const listeners = { leaseId, onStatus, onAcp };
    if (!this.#podOrganizations.has(podKey)) this.#podOrganizations.set(podKey, this.orgSlug);
    onBound(null, this.relays.subscribe(podKey, coreSubId, { url, token }, onOutput, listeners));
    // A window that has just subscribed has missed the earlier status messages.
    this.relays.repeatStatus(podKey);
  }

  async relayBindPodListeners(
    podKey: string,
    onStatus: CoreCallback<string>,
    onAcp: CoreCallback<string>,
    leaseId: string,
  ): Promise<number> {
    return this.relays.bindListeners(podKey, { leaseId, onStatus, onAcp });
  }

  relayDeliverAcpCommand(podKey: string, command: string): Promise<void> {
    return this.relays.deliverAgentCommand(podKey, command);
  }

  relayOnPodDisconnected(callback: CoreCallback<string>): void {
    this.relays.onPodDisconnected(callback);
  }

  /** Settles when the session is stored. */
  dispose(): Promise<void> {
    this.events.dispose();
    this.relays.dispose();
    return this.session.dispose();
  }

  /** One call in the name of the session. Every failure is a `ServiceError`'s JSON text. */
  protected async callService(
    service: string,
    method: string,
    request: Uint8Array | readonly Uint8Array[],
    draftId?: string,
  ): Promise<Uint8Array> {
    const { apiUrl, session } = this;
    const target = { apiUrl, token: session.token, renewed: (token: string) => session.replacementOf(token) };
    try {
      return await callConnect(target, service, method, request, draftId);
    } catch (error) {
      throw parseServiceError(error).kind === 'unknown' ? connectNetworkError(error) : error;
    }
  }

  protected readonly callBlocks: CallBlocks = (method, request) =>
    this.callService('proto.blockstore.v1.BlockstoreService', method, request);

  protected get orgSlug(): string {
    return this.session.currentOrg?.slug ?? '';
  }

  /** Another user or organisation: snapshots must not show what belonged to the former one. */
  #sessionChanged(): void {
    const userId = this.session.user?.id;
    this.caches = new Caches();
    this.caches.channels.setCurrentUser(userId ?? null);
    this.caches.channels.setShownChannels(this.#shownChannels);
    if (userId !== this.#userId) {
      this.relays.disconnectAll();
      this.#podOrganizations.clear();
    }
    this.#userId = userId;
    this.events.follow();
  }

  /** Where a pod is reached after its relay failed: the token may have ended, or the pod or the relay has moved. */
  readonly #findPod: FindEndpoint = async (podKey, failed, refused) => {
    const orgSlug = this.#podOrganizations.get(podKey) ?? this.orgSlug;
    const request = encodeMessage(GetPodConnectionRequestSchema, { orgSlug, podKey });
    let reply: Uint8Array;
    try {
      reply = await this.callService('proto.pod.v1.PodService', 'GetPodConnection', request);
    } catch (error) {
      const failure = parseServiceError(error);
      // Gone, ended or not this user's. Anything else may pass.
      if (failure.kind === 'http' && [400, 403, 404, 409, 412].includes(failure.status)) return undefined;
      throw error;
    }
    const found = fromBinary(PodConnectionInfoSchema, reply);
    // The relay on this machine serves on as long as it answers.
    return refused && found.localRelayUrl === failed.url && found.localToken
      ? { url: found.localRelayUrl, token: found.localToken }
      : { url: found.relayUrl, token: found.token };
  };
}
