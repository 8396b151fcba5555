// The window's autopilot controllers, and the object through which their calls go. The core hears of every write.
import { UpdateThinkingRequestSchema } from '@corvantile/schema/autopilot_state';
import { AutopilotCache } from '@corvantile/state/autopilot/autopilot-cache.ts';
import { type EncodedMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { ExternalAutopilotMethods } from './external-methods.ts';
import { askedAt, forwardToCore, invoke } from './invoke.ts';

/**
 * Writes change the window's cache first and then go to the core, without waiting for it, so a
 * screen can read the new state as soon as a method returns. `recall_thinking` and
 * `apply_autopilot_snapshot` change the cache alone.
 */
export class DesktopAutopilotService extends ExternalAutopilotMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new AutopilotCache();

  /**
   * The order matters here and in the writes below: if the cache throws on a request, the core is
   * not told of it. Both get the same encoded message.
   */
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

  /** Loads what the control agent has thought before this window was opened. False when there is nothing. */
  async recall_thinking(autopilotControllerKey: string): Promise<boolean> {
    // The window may receive newer thinking during this wait. That is why the cache is checked
    // after the answer and not before: the core's older text must not replace it.
    const thinkingJson = await invoke('appAutopilotThinkingJson', autopilotControllerKey);
    if (typeof thinkingJson !== 'string' || !thinkingJson || this.cache.thinking(autopilotControllerKey))
      return false;
    // Packed as a request because the cache takes thinking only in that form. It goes straight to
    // the cache, since `update_thinking_proto` would send the core its own text back.
    const fields = { autopilotControllerKey, thinkingJson };
    this.cache.updateThinking(encodeMessage(UpdateThinkingRequestSchema, fields));
    return true;
  }

  /**
   * The time of asking goes along with the reply to both cache and core, so that both place it at
   * the same moment, however late it is applied.
   */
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

  /**
   * Hands over controllers, iterations and thinking in one cache call, and forwards nothing to the
   * core. An omitted `isPart` reaches the cache as undefined.
   */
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
