// A native core without a service, for tests: it holds what a test puts in, remembers what the host asked of it, and
// lets the test decide when and how a relay subscription ends.

import type { ByteValues, CoreCallback, NativeCore, StreamCallback } from '@corvantile/core/native-core.ts';

/**
 * Carries the `resolve` and `reject` of the promise that the host got from `relaySubscribe`, along
 * with the callbacks the host passed. A test plays the relay by calling them.
 */
export interface RelaySubscription extends PromiseWithResolvers<void> {
  readonly podKey: string;
  readonly coreSubId: string;
  readonly leaseId: string;
  readonly output: (text: string) => void | Promise<void>;
  readonly onStatus: CoreCallback<string>;
  readonly onAcp: CoreCallback<string>;
  readonly onBound: CoreCallback<number>;
}

export class StandInCore implements NativeCore {
  readonly apiUrl: string;
  /** Calls that change something, as text: "relayUnsubscribe pod desktop:1:1:term". */
  readonly calls: string[] = [];
  readonly subscriptions: RelaySubscription[] = [];
  /**
   * One entry for each call of `relayBindPodListeners`, in order; the host waits until the test
   * settles it.
   */
  readonly bindings: PromiseWithResolvers<number>[] = [];
  session = { token: '', user: '', org: '', organizations: '[]' };
  pods: Record<string, Uint8Array> = {};
  meshNodes: Record<string, string> = {};
  channelPods = '[]';
  disposed = false;
  /** What the core does when the service has ended the session. */
  endSession = () => {};
  /**
   * These do nothing until the host registers its own callbacks, so an event sent earlier is
   * dropped without an error.
   */
  #onEvent: CoreCallback<string> = () => {};
  #onState: CoreCallback<string> = () => {};
  #onPodDisconnected: CoreCallback<string> = () => {};

  constructor(apiUrl = 'http://service.test') {
    this.apiUrl = apiUrl;
  }

  /**
   * A string goes through unchanged, which lets a test send text that is no valid JSON; anything
   * else is turned into JSON. The leading null is the callback's place for an error.
   */
  event(event: unknown): void {
    this.#onEvent(null, typeof event === 'string' ? event : JSON.stringify(event));
  }
  connectionState(state: string): void {
    this.#onState(null, state);
  }
  /**
   * Arrives as one JSON text: pod "a" with generation 2 becomes {"podKey":"a","generation":2}.
   */
  podDisconnected(podKey: string, generation: number): void {
    this.#onPodDisconnected(null, JSON.stringify({ podKey, generation }));
  }

  authGetToken(): string {
    return this.session.token;
  }
  authGetCurrentOrgJson(): string {
    return this.session.org;
  }
  authGetCurrentUserJson(): string {
    return this.session.user;
  }
  authGetOrganizationsJson(): string {
    return this.session.organizations;
  }
  authIsSignedOut(): boolean {
    return false;
  }
  async accountOf(token: string) {
    return { id: 1, email: `${token}@service.test`, username: token };
  }
  /**
   * Takes the place of the empty `endSession`, so a test that calls `endSession()` runs what the
   * host registered.
   */
  authOnEnded(callback: () => void): void {
    this.endSession = callback;
  }
  async authReplacementOf(token: string): Promise<string | undefined> {
    this.calls.push(`authReplacementOf ${token}`);
    return undefined;
  }
  /**
   * Stores nothing but the slug: after switching to "acme", `authGetCurrentOrgJson` gives
   * {"slug":"acme"}. The list of organizations stays as the test set it.
   */
  async authSwitchOrg(slug: string): Promise<void> {
    this.session.org = JSON.stringify({ slug });
  }
  /**
   * An empty email is how a test gets a refused sign-in. The message of the error is itself JSON,
   * with kind and status in it. The user is set only on success, and the token is left alone.
   */
  async authLogin(email: string): Promise<string> {
    if (!email) throw new Error('{"kind":"http","status":401,"message":"Invalid credentials"}');
    this.session.user = JSON.stringify({ email });
    return '{}';
  }

  runnerRelease() {
    return { url: '', version: '1.0.0', digests: {} };
  }
  async runnerRegistration(): Promise<null> {
    return null;
  }

  /**
   * Holds one callback; subscribing again replaces it. The fixed ids, 1 here and 2 for the
   * connection state, show in `calls` which of the two was given up.
   */
  eventsSubscribeAll(callback: CoreCallback<string>): number {
    this.#onEvent = callback;
    return 1;
  }
  eventsOnConnectionStateChange(callback: CoreCallback<string>): number {
    this.#onState = callback;
    return 2;
  }
  /**
   * Only notes the call: the callback stays in place, and `event` still reaches it.
   */
  eventsUnsubscribe(id: number): void {
    this.calls.push(`eventsUnsubscribe ${id}`);
  }
  eventsConnect(): void {
    this.calls.push('eventsConnect');
  }
  eventsDisconnect(): void {
    this.calls.push('eventsDisconnect');
  }
  eventsNudge(): void {
    this.calls.push('eventsNudge');
  }

  appChannelMessagesJson(channelId: number): string {
    return `{"channel":${channelId}}`;
  }
  appChannelUnreadCountsJson(): string {
    return '{"12":1}';
  }
  appChannelMentionCountsJson(): string {
    return '{}';
  }
  appChannelPodsJson(): string {
    return this.channelPods;
  }
  appChannelReadState(): Uint8Array {
    return Uint8Array.of(4, 2);
  }
  /**
   * The list is joined by commas in the text: [3, 5] is noted as "appShowChannels 3,5".
   */
  appShowChannels(channelIds: readonly number[]): void {
    this.calls.push(`appShowChannels ${channelIds}`);
  }
  /**
   * Notes only whether the request had any bytes, as true or false; `channelPods` doesn't change.
   */
  appChannelReplacePods(request: ByteValues): void {
    this.calls.push(`appChannelReplacePods ${request.length > 0}`);
  }
  /**
   * A pod that the test hasn't put in gives empty bytes, not an error.
   */
  appGetPodProto(podKey: string): Uint8Array {
    return this.pods[podKey] ?? new Uint8Array();
  }
  /**
   * The bytes tell a test which call was made: 7 gives [7], and no id gives [1, 255]. An id of 0
   * counts as none.
   */
  appRunnersProto(runnerId?: number): Uint8Array {
    return new Uint8Array(runnerId ? [runnerId] : [1, 255]);
  }
  /**
   * The default applies only when the id is left out, so 0 gives [0] here, unlike in
   * `appRunnersProto`.
   */
  appAvailableRunnersProto(runnerId = 2): Uint8Array {
    return new Uint8Array([runnerId]);
  }
  appCurrentRunnerProto(): Uint8Array {
    return new Uint8Array();
  }
  appAutopilotControllersProto(): Uint8Array {
    return new Uint8Array([3]);
  }
  appAutopilotIterationsProto(): Uint8Array {
    return new Uint8Array([4]);
  }
  appAutopilotThinkingJson(): string {
    return '{"thought":1}';
  }
  appAutopilotThinkingHistoryJson(): string {
    return '[]';
  }
  appGetMeshNodeJson(podKey: string): string {
    return this.meshNodes[podKey] ?? '';
  }

  relaySubscribe(
    podKey: string,
    coreSubId: string,
    _url: string,
    _token: string,
    onOutput: StreamCallback<Uint8Array>,
    onStatus: CoreCallback<string>,
    onAcp: CoreCallback<string>,
    onBound: CoreCallback<number>,
    leaseId: string,
  ): Promise<void> {
    const ending = Promise.withResolvers<void>();
    // Encodes the text as UTF-8 and returns what the host's callback returned, so a test can wait
    // until the output is dealt with.
    const output = (text: string) => onOutput(null, new TextEncoder().encode(text));
    // Spreading `ending` puts its `resolve` and `reject` on the entry:
    // `subscriptions[0].resolve()` settles the very promise returned below. Each call adds an
    // entry, also for a pod that has one.
    this.subscriptions.push({ ...ending, podKey, coreSubId, leaseId, output, onStatus, onAcp, onBound });
    return ending.promise;
  }
  relayBindPodListeners(): Promise<number> {
    const binding = Promise.withResolvers<number>();
    this.bindings.push(binding);
    return binding.promise;
  }
  relayOnPodDisconnected(callback: CoreCallback<string>): void {
    this.#onPodDisconnected = callback;
  }
  /**
   * Leaves the promise of the subscription pending; the test has to settle it through
   * `subscriptions`.
   */
  async relayUnsubscribe(podKey: string, coreSubId: string): Promise<void> {
    this.calls.push(`relayUnsubscribe ${podKey} ${coreSubId}`);
  }
  async relayDisconnect(podKey: string): Promise<void> {
    this.calls.push(`relayDisconnect ${podKey}`);
  }
  async relayDisconnectAll(): Promise<void> {
    this.calls.push('relayDisconnectAll');
  }
  /**
   * The sending calls succeed without leaving a trace in `calls`.
   */
  async relaySend(): Promise<void> {}
  async relaySendResize(): Promise<void> {}
  async relayForceResize(): Promise<void> {}
  async relaySendAcpCommand(): Promise<void> {}
  async relayDeliverAcpCommand(): Promise<void> {}
  relayGetStatus(): string {
    return 'connected';
  }
  relayIsRunnerDisconnected(): boolean {
    return false;
  }
  relayGetPodSize(): [number, number] | null {
    return null;
  }

  /**
   * Sets only the flag. Subscriptions and bindings that are still pending stay so.
   */
  async dispose(): Promise<void> {
    this.disposed = true;
  }
}
