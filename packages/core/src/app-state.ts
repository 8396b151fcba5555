// The core: session, caches, realtime connection, relay connections and this machine's runner behind one object.

import type { ByteValues, CoreCallback, NativeCore } from './native-core.ts';

function notYet(): never {
  throw new Error('not built yet');
}

export class AppState implements NativeCore {
  constructor(_apiUrl: string, _storageDir: string) {}

  authGetToken(): string {
    return notYet();
  }
  authGetCurrentOrgJson(): string {
    return notYet();
  }
  eventsSubscribeAll(_callback: CoreCallback<string>): number {
    return notYet();
  }
  eventsOnConnectionStateChange(_callback: CoreCallback<string>): number {
    return notYet();
  }
  eventsUnsubscribe(_id: number): void {
    notYet();
  }
  eventsConnect(): void {
    notYet();
  }
  eventsDisconnect(): void {
    notYet();
  }
  eventsNudge(): void {
    notYet();
  }
  appChannelMessagesJson(_channelId: number): string {
    return notYet();
  }
  appChannelUnreadCountsJson(): string {
    return notYet();
  }
  appChannelMentionCountsJson(): string {
    return notYet();
  }
  appChannelPodsJson(_channelId: number): string {
    return notYet();
  }
  appChannelReplacePods(_request: ByteValues): void {
    notYet();
  }
  appGetPodProto(_podKey: string): Uint8Array {
    return notYet();
  }
  appRunnersProto(): Uint8Array {
    return notYet();
  }
  appAvailableRunnersProto(): Uint8Array {
    return notYet();
  }
  appCurrentRunnerProto(): Uint8Array {
    return notYet();
  }
  appAutopilotControllersProto(): Uint8Array {
    return notYet();
  }
  appAutopilotIterationsProto(_controllerKey: string): Uint8Array {
    return notYet();
  }
  appAutopilotThinkingJson(_controllerKey: string): string {
    return notYet();
  }
  appAutopilotThinkingHistoryJson(_controllerKey: string): string {
    return notYet();
  }
  appGetMeshNodeJson(_podKey: string): string {
    return notYet();
  }
  relaySubscribe(
    _podKey: string,
    _coreSubId: string,
    _url: string,
    _token: string,
    _onOutput: CoreCallback<Uint8Array>,
    _onStatus: CoreCallback<string>,
    _onAcp: CoreCallback<string>,
    _onBound: CoreCallback<number>,
    _leaseId: string,
  ): Promise<void> {
    return notYet();
  }
  relayBindPodListeners(
    _podKey: string,
    _onStatus: CoreCallback<string>,
    _onAcp: CoreCallback<string>,
    _leaseId: string,
  ): Promise<number> {
    return notYet();
  }
  relayOnPodDisconnected(_callback: CoreCallback<string>): void {
    notYet();
  }
  relayUnsubscribe(_podKey: string, _coreSubId: string): Promise<void> {
    return notYet();
  }
  relayDisconnect(_podKey: string): Promise<void> {
    return notYet();
  }
  relayDisconnectAll(): Promise<void> {
    return notYet();
  }
  relaySend(_podKey: string, _data: string | ByteValues): Promise<void> {
    return notYet();
  }
  relaySendResize(_podKey: string, _cols: number, _rows: number): Promise<void> {
    return notYet();
  }
  relayForceResize(_podKey: string, _cols: number, _rows: number): Promise<void> {
    return notYet();
  }
  relaySendAcpCommand(_podKey: string, _command: string): Promise<void> {
    return notYet();
  }
  relayGetStatus(_podKey: string): string {
    return notYet();
  }
  relayIsRunnerDisconnected(_podKey: string): boolean {
    return notYet();
  }
  relayGetPodSize(_podKey: string): [cols: number, rows: number] | null {
    return notYet();
  }
  dispose(): void {
    notYet();
  }
}
