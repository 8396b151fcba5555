// The window's autopilot controllers, and the object through which their calls go. The core hears of every write.
import { UpdateThinkingRequestSchema } from '@corvantile/schema/autopilot_state';
import { AutopilotCache } from '@corvantile/state/autopilot/autopilot-cache.ts';
import { type EncodedMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { askedAt, forwardToCore, invoke } from './invoke.ts';

export class DesktopAutopilotService {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new AutopilotCache();

  controllers_json(): string {
    return this.cache.controllersJson();
  }

  current_controller_json(): string | null {
    return this.cache.currentControllerJson();
  }

  get_controller_by_pod_key_json(podKey: string): string | null {
    return this.cache.getControllerByPodKeyJson(podKey);
  }

  get_iterations_json(controllerKey: string): string | null {
    return this.cache.getIterationsJson(controllerKey);
  }

  get_thinking_json(controllerKey: string): string | null {
    return this.cache.getThinkingJson(controllerKey);
  }

  get_thinking_history_json(controllerKey: string): string | null {
    return this.cache.getThinkingHistoryJson(controllerKey);
  }

  controllers_bytes(): Uint8Array {
    return this.cache.controllersBytes();
  }

  current_controller_bytes(): Uint8Array {
    return this.cache.currentControllerBytes();
  }

  controller_by_pod_key_bytes(podKey: string): Uint8Array {
    return this.cache.controllerByPodKeyBytes(podKey);
  }

  iterations_bytes(controllerKey: string): Uint8Array {
    return this.cache.iterationsBytes(controllerKey);
  }

  set_current_controller_proto(request: EncodedMessage): void {
    this.cache.setCurrentController(request);
    forwardToCore('appAutopilotSetCurrentControllerProto', request);
  }

  insert_controller(request: EncodedMessage): void {
    this.cache.insertController(request);
    forwardToCore('appAutopilotInsertController', request);
  }

  patch_controller(request: EncodedMessage): void {
    this.cache.patchController(request);
    forwardToCore('appAutopilotPatchController', request);
  }

  remove_controller_proto(request: EncodedMessage): void {
    this.cache.removeController(request);
    forwardToCore('appAutopilotRemoveControllerProto', request);
  }

  append_iteration(request: EncodedMessage): void {
    this.cache.appendIteration(request);
    forwardToCore('appAutopilotAppendIteration', request);
  }

  update_thinking_proto(request: EncodedMessage): void {
    this.cache.updateThinking(request);
    forwardToCore('appAutopilotUpdateThinkingProto', request);
  }

  /** Takes over what the control agent thought before this window was there. Gives whether there was anything. */
  async recall_thinking(autopilotControllerKey: string): Promise<boolean> {
    const thinkingJson = await invoke('appAutopilotThinkingJson', autopilotControllerKey);
    if (typeof thinkingJson !== 'string' || !thinkingJson || this.cache.thinking(autopilotControllerKey))
      return false;
    const fields = { autopilotControllerKey, thinkingJson };
    this.cache.updateThinking(encodeMessage(UpdateThinkingRequestSchema, fields));
    return true;
  }

  apply_fetched_controllers(reply: EncodedMessage): void {
    this.cache.applyFetchedControllers(reply, askedAt(reply));
    forwardToCore('appAutopilotApplyFetchedControllers', reply, askedAt(reply));
  }

  apply_fetched_iterations(controllerKey: string, reply: EncodedMessage): void {
    this.cache.applyFetchedIterations(controllerKey, reply, askedAt(reply));
    forwardToCore('appAutopilotApplyFetchedIterations', controllerKey, reply, askedAt(reply));
  }

  apply_fetched_current_controller(reply: EncodedMessage): void {
    this.cache.applyFetchedCurrentController(reply, askedAt(reply));
    forwardToCore('appAutopilotApplyFetchedCurrentController', reply, askedAt(reply));
  }

  apply_autopilot_snapshot(
    controllers: EncodedMessage,
    controllerKey: string,
    iterations: EncodedMessage,
    thinkingJson: string,
    thinkingHistoryJson: string,
    isPart?: boolean,
  ): void {
    this.cache.applySnapshot(
      controllers,
      controllerKey,
      iterations,
      thinkingJson,
      thinkingHistoryJson,
      isPart,
    );
  }
}
