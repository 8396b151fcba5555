// Autopilot controllers, their progress, and the user's actions on them. The records are kept in the autopilot state, which
// realtime snapshots change as well.

import { getAutopilotState } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import {
  AppendIterationRequestSchema,
  InsertControllerRequestSchema,
  PatchControllerRequestSchema,
  RemoveControllerRequestSchema,
  SetCurrentControllerRequestSchema,
  UpdateThinkingRequestSchema,
} from '@corvantile/schema/autopilot_state';
import {
  ACTIVE_AUTOPILOT_PHASES,
  type CachedAutopilotController,
  type CachedAutopilotIteration,
  type CachedAutopilotThinking,
  controllerToProto,
  iterationToProto,
} from '@corvantile/state/autopilot/autopilot-records.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { create } from 'zustand';
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { organizationOfWindow } from '@/lib/pods/pod-organization.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  approveAutopilot,
  createAutopilot,
  getAutopilotIterationsRaw,
  getAutopilotRaw,
  handbackAutopilot,
  listAutopilotsRaw,
  pauseAutopilot,
  resumeAutopilot,
  stopAutopilot,
  takeoverAutopilot,
} from './autopilot-client.ts';

/**
 * Keeps what a window shows of autopilot controllers in step with the service. Fetches hand their
 * raw replies to the shared autopilot state, while actions send a request first and patch the
 * cached record once it was accepted. The records live outside zustand: the store itself holds a
 * counter, flags, errors and the keys whose iterations were asked for, and the hooks at the end
 * read the cache through it. Events can overtake the reply to an action, so the order of reading,
 * sending and patching matters. A reconnect fetches the list and the followed iterations again.
 */
export interface AutopilotInput {
  pod_key: string;
  /** The task. */
  prompt?: string;
  max_iterations?: number;
  iteration_timeout_sec?: number;
  /** Iterations without file changes after which the circuit breaker trips. */
  no_progress_threshold?: number;
  /** Identical errors after which it trips. */
  same_error_threshold?: number;
  /** How long a tripped breaker waits for the user's answer before the controller is stopped. */
  approval_timeout_min?: number;
  control_agent_slug?: string;
  control_prompt_template?: string;
  mcp_config_json?: string;
}

/**
 * The additional iterations are added to the controller's present limit; left out, they count as
 * 0.
 */
export interface AutopilotApproval {
  continue_execution: boolean;
  additional_iterations?: number;
}

/** Why the service refused; undefined when it accepted. */
export type Refusal = string | undefined;

export interface AutopilotState {
  /**
   * The hooks below do not read this number. Raising it makes zustand run their selectors again,
   * which a change in the autopilot state alone would not do.
   */
  _tick: number;
  /** Controllers whose iterations were asked for. */
  followed: ReadonlySet<string>;
  /**
   * Named as the flag of the list fetch only; the fetches of a single controller and of iterations
   * do not set it up.
   */
  loading: boolean;
  error: string | null;
  /**
   * Has a place for each of the two fetchers made by `shownFetch`. Iterations are fetched without
   * it and report through `error`.
   */
  failures: FetchFailures<'list' | 'controller'>;

  // Except for creating, a failed action stores its text in `error` and resolves. Actions on a controller also give it: with
  // two at the same time, the caller must know which one was refused.
  fetchAutopilotControllers(options?: FetchOptions): Promise<void>;
  /** Rejects when the service refused. */
  createAutopilotController(input: AutopilotInput, draftId?: string): Promise<CachedAutopilotController>;
  pauseAutopilotController(key: string): Promise<Refusal>;
  resumeAutopilotController(key: string): Promise<Refusal>;
  stopAutopilotController(key: string): Promise<Refusal>;
  takeoverAutopilotController(key: string): Promise<Refusal>;
  handbackAutopilotController(key: string): Promise<Refusal>;
  approveAutopilotController(key: string, approval: AutopilotApproval): Promise<Refusal>;
  /**
   * Resolves on failure too, so a caller cannot tell from the promise whether iterations arrived.
   */
  fetchIterations(key: string, options?: FetchOptions): Promise<void>;
  /** Fetches again, in the background, the controllers and the iterations that were asked for. */
  refetchShown(): Promise<void>;

  clearError(): void;

  // For callers outside this repository:
  /** Makes the controller the current one. */
  fetchAutopilotController(key: string): Promise<void>;
  updateAutopilotControllerStatus(
    key: string,
    phase: string,
    currentIteration: number,
    maxIterations: number,
    breakerState: string,
    breakerReason?: string,
  ): void;
  addIteration(key: string, iteration: CachedAutopilotIteration): void;
  updateThinking(key: string, thinking: CachedAutopilotThinking): void;
  setCurrentAutopilotController(controller: CachedAutopilotController | null): void;
  removeAutopilotController(key: string): void;
  /** The controller that drives the pod now. */
  getAutopilotControllerByPodKey(podKey: string): CachedAutopilotController | undefined;
}

/**
 * Null is sent as a message without a controller. Neither this nor the other dispatch functions
 * raise `_tick`; the store's methods do so after calling them.
 */
export function dispatchSetCurrentController(controller: CachedAutopilotController | null): void {
  const fields = { controller: controller ? controllerToProto(controller) : undefined };
  getAutopilotState().set_current_controller_proto(encodeMessage(SetCurrentControllerRequestSchema, fields));
}

/**
 * Takes the complete record, as a reply to a creation gives it; changes to a known controller go
 * through `patchController` instead.
 */
export function dispatchInsertController(controller: CachedAutopilotController): void {
  const fields = { controller: controllerToProto(controller) };
  getAutopilotState().insert_controller(encodeMessage(InsertControllerRequestSchema, fields));
}

/**
 * The message carries an entire controller, not just the changed fields, so the caller has to
 * merge its changes into the current record first.
 */
export function dispatchPatchController(key: string, controller: CachedAutopilotController): void {
  const fields = { autopilotControllerKey: key, controller: controllerToProto(controller) };
  getAutopilotState().patch_controller(encodeMessage(PatchControllerRequestSchema, fields));
}

export function dispatchAppendIteration(key: string, iteration: CachedAutopilotIteration): void {
  const fields = { autopilotControllerKey: key, iteration: iterationToProto(iteration) };
  getAutopilotState().append_iteration(encodeMessage(AppendIterationRequestSchema, fields));
}

/**
 * The thinking travels as JSON text inside the message, so properties that are undefined are lost
 * on the way.
 */
export function dispatchUpdateThinking(key: string, thinking: CachedAutopilotThinking): void {
  const fields = { autopilotControllerKey: key, thinkingJson: JSON.stringify(thinking) };
  getAutopilotState().update_thinking_proto(encodeMessage(UpdateThinkingRequestSchema, fields));
}

export function dispatchRemoveController(key: string): void {
  const fields = { autopilotControllerKey: key };
  getAutopilotState().remove_controller_proto(encodeMessage(RemoveControllerRequestSchema, fields));
}

/**
 * Searches the cache on each call, so reading before and after a request can give different
 * records. An unknown key gives undefined.
 */
function readController(key: string): CachedAutopilotController | undefined {
  return getAutopilotState().cache.controllers.find(
    ({ autopilot_controller_key }) => autopilot_controller_key === key,
  );
}

/** Does nothing for a controller that was not fetched yet. */
function patchController(key: string, changes: Partial<CachedAutopilotController>): void {
  // The record is read right before it is merged, so fields that an event changed in the meantime
  // are kept unless `changes` names them. A property given as undefined overwrites the old value
  // too.
  const controller = readController(key);
  if (controller) dispatchPatchController(key, { ...controller, ...changes });
}

function readActiveController(podKey: string): CachedAutopilotController | undefined {
  return getAutopilotState().cache.activeController(podKey);
}

export const useAutopilotStore = create<AutopilotState>()((set, get) => {
  // Shared by the fetch of a single controller and by choosing one directly, so that a choice can
  // drop a fetch that is still under way.
  const details = latestOnly();
  const fetchList = shownFetch(set, {
    what: 'list',
    flag: 'loading',
    fallback: 'Failed to fetch controllers',
  });
  const fetchDetail = shownFetch(set, {
    what: 'controller',
    fallback: 'Failed to fetch controller',
    requests: details,
  });
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  // Returns the text it has stored, which `act` passes on as the refusal.
  const keepError = (error: unknown, fallback: string) => {
    const text = getErrorMessageOr(error, fallback);
    set({ error: text });
    return text;
  };

  /** Thinking comes only by events, so a window that has just opened asks for the last one of each running controller. */
  const recallThinking = async () => {
    const state = getAutopilotState();
    // Ended controllers and those with cached thinking are left out, so fetching the list again
    // asks only for what is still missing.
    const unheard = state.cache.controllers.filter(
      ({ phase, autopilot_controller_key: key }) =>
        ACTIVE_AUTOPILOT_PHASES.includes(phase) && !state.cache.thinking(key),
    );
    // One failed recall must not discard the others. As the caller does not await this function, a
    // rejection from `Promise.all` would also stay unhandled.
    const recalled = await Promise.allSettled(
      unheard.map(({ autopilot_controller_key: key }) => state.recall_thinking(key)),
    );
    // One tick serves all results, and none is made when every recall failed or came back empty.
    if (recalled.some((result) => result.status === 'fulfilled' && result.value)) tick();
  };

  /** Sends a change and applies it once it was accepted. */
  const act = async (
    key: string,
    request: (orgSlug: string, key: string) => Promise<unknown>,
    patch: Parameters<typeof patchController>[1],
    fallback: string,
  ): Promise<Refusal> => {
    // Has to be read before the request. If pausing starts at `running` and an event brings
    // `waiting_approval` before the reply, the phases differ and `paused` is not applied. An event
    // that leaves the phase alone does not hold the patch back. For an unknown key both reads give
    // undefined, and `patchController` then does nothing.
    const phaseBefore = readController(key)?.phase;
    try {
      // The key is passed along so that client functions such as `pauseAutopilot` fit here without
      // a wrapper.
      await request(organizationOfWindow(), key);
      // If an event came before the reply, it has brought this change already, or a newer one.
      if (readController(key)?.phase === phaseBefore) patchController(key, patch);
      tick();
      return undefined;
    } catch (error) {
      // The patch comes after the request, so a refused change has not touched the record and
      // nothing has to be undone.
      return keepError(error, fallback);
    }
  };

  return {
    _tick: 0,
    followed: new Set(),
    loading: false,
    error: null,
    failures: {},

    fetchAutopilotControllers: (options) =>
      fetchList(
        options,
        () => listAutopilotsRaw(organizationOfWindow()),
        (reply) => {
          // Must come before the recall, which looks for running controllers in the cache that
          // this fills.
          getAutopilotState().apply_fetched_controllers(reply);
          tick();
          // Not awaited, so a slow or failed recall neither delays nor fails the fetch of the
          // list.
          void recallThinking();
        },
      ),

    fetchAutopilotController: (key) =>
      fetchDetail(
        {},
        () => getAutopilotRaw(organizationOfWindow(), key),
        (reply) => {
          // Applies the reply as the current controller, which is why a late one could undo a
          // newer choice.
          getAutopilotState().apply_fetched_current_controller(reply);
          tick();
        },
      ),

    async createAutopilotController(input, draftId) {
      // Values that the caller left out stay undefined; no defaults are filled in here.
      const fields = {
        orgSlug: organizationOfWindow(),
        podKey: input.pod_key,
        prompt: input.prompt,
        maxIterations: input.max_iterations,
        iterationTimeoutSec: input.iteration_timeout_sec,
        noProgressThreshold: input.no_progress_threshold,
        sameErrorThreshold: input.same_error_threshold,
        approvalTimeoutMin: input.approval_timeout_min,
        controlAgentSlug: input.control_agent_slug,
        controlPromptTemplate: input.control_prompt_template,
        mcpConfigJson: input.mcp_config_json,
      };
      // There is no catch around this: a refusal reaches the caller, `error` keeps its value, and
      // no record is inserted.
      const controller = await createAutopilot(fields, draftId);
      // The new controller is inserted before it is made current, and the single tick afterwards
      // lets readers see both changes at once.
      dispatchInsertController(controller);
      dispatchSetCurrentController(controller);
      tick();
      return controller;
    },

    // These actions differ in their request, the phase that acceptance leads to and the fallback
    // text. Resuming and handing back both lead to `running`.
    pauseAutopilotController: (key) => act(key, pauseAutopilot, { phase: 'paused' }, 'Failed to pause'),
    resumeAutopilotController: (key) => act(key, resumeAutopilot, { phase: 'running' }, 'Failed to resume'),
    stopAutopilotController: (key) => act(key, stopAutopilot, { phase: 'stopped' }, 'Failed to stop'),
    takeoverAutopilotController: (key) =>
      act(key, takeoverAutopilot, { phase: 'user_takeover' }, 'Failed to takeover'),
    handbackAutopilotController: (key) =>
      act(key, handbackAutopilot, { phase: 'running' }, 'Failed to handback'),

    approveAutopilotController(key, { continue_execution, additional_iterations = 0 }) {
      // Counted from now: the event that tells of the new limit often comes before the reply.
      const limit = readController(key)?.max_iterations ?? 0;
      // With a limit of 10 and 5 more, the patch says 15. If an event has already stored 15
      // without a change of phase, the patch writes 15 once more and not 20. Ending the run
      // without additional iterations keeps the limit.
      return act(
        key,
        (orgSlug) => approveAutopilot(orgSlug, key, continue_execution, additional_iterations),
        {
          phase: continue_execution ? 'running' : 'stopped',
          max_iterations: limit + additional_iterations,
        },
        'Failed to approve',
      );
    },

    async fetchIterations(key, { silent = false } = {}) {
      // Taken before the request, so that it can tell afterwards whether the organisation is still
      // the same.
      const wanted = whileOrgStays();
      // Noted before the request, so iterations whose first fetch failed are still asked for by
      // `refetchShown`. A new set is built because changing the old one in place would look like
      // no change to zustand's subscribers.
      set((state) => ({ followed: new Set(state.followed).add(key) }));
      try {
        const reply = await getAutopilotIterationsRaw(organizationOfWindow(), key);
        // A reply for an organisation that was left must not fill the cache again after it was
        // cleared.
        if (!wanted()) return;
        getAutopilotState().apply_fetched_iterations(key, reply);
        tick();
      } catch (error) {
        // A silent failure is logged whatever the organisation; another one reaches `error` only
        // while the organisation stays the same.
        if (silent) logger.warn('autopilot', `iterations could not be fetched again: ${error}`);
        else if (wanted()) keepError(error, 'Failed to fetch iterations');
      }
    },

    async refetchShown() {
      const { followed, fetchAutopilotControllers, fetchIterations } = get();
      const silent = { silent: true };
      // The requests run side by side. A key is asked for once, however often its iterations were
      // fetched before.
      await Promise.all([
        fetchAutopilotControllers(silent),
        ...[...followed].map((key) => fetchIterations(key, silent)),
      ]);
    },

    updateAutopilotControllerStatus(key, phase, currentIteration, maxIterations, state, reason) {
      // The breaker is replaced as a whole, so a call without a reason removes an earlier one.
      // Setting the phase here is what lets an action under way notice that an event came first.
      patchController(key, {
        phase,
        current_iteration: currentIteration,
        max_iterations: maxIterations,
        circuit_breaker: { state, reason },
      });
      tick();
    },
    addIteration(key, iteration) {
      dispatchAppendIteration(key, iteration);
      tick();
    },
    updateThinking(key, thinking) {
      dispatchUpdateThinking(key, thinking);
      tick();
    },
    setCurrentAutopilotController(controller) {
      // A reply that is still under way would otherwise make its own controller current after this
      // choice.
      details.dropAll();
      dispatchSetCurrentController(controller);
      tick();
    },
    removeAutopilotController(key) {
      dispatchRemoveController(key);
      tick();
    },

    clearError: () => set({ error: null }),
    getAutopilotControllerByPodKey: readActiveController,
  };
});

/** For callers outside this repository. */
export function useAutopilotControllers(): readonly CachedAutopilotController[] {
  // The selector ignores the store's own state. The component renders again only when the cache
  // gives another array than at the last read, not on each tick.
  return useAutopilotStore(() => getAutopilotState().cache.controllers);
}

/** The controller that drives the pod now; none when its last one has ended. */
export function useAutopilotControllerByPodKey(
  podKey: string | null | undefined,
): CachedAutopilotController | undefined {
  return useAutopilotStore(() => (podKey ? readActiveController(podKey) : undefined));
}

/**
 * One array for all calls: a new `[]` made in the selector would differ at each read and count as
 * a change every time.
 */
const NO_ITERATIONS: readonly CachedAutopilotIteration[] = [];

/** Oldest first. */
export function useAutopilotIterations(key: string | null | undefined): readonly CachedAutopilotIteration[] {
  return useAutopilotStore(() => (key ? getAutopilotState().cache.iterations(key) : NO_ITERATIONS));
}

/** What the control agent thought last. */
export function useAutopilotThinking(key: string | null | undefined): CachedAutopilotThinking | null {
  return useAutopilotStore(() => (key ? getAutopilotState().cache.thinking(key) : null));
}

// The records are not part of the zustand state, so the cache needs clearing of its own when the
// organisation's data is forgotten.
forgetWithOrganization(useAutopilotStore, () => getAutopilotState().cache.clear());

reconnectRegistry.register({
  name: 'autopilot:controllers',
  priority: 'low',
  // Reads the store when it runs, so keys followed since the registration are included. `void`
  // gives the registry no promise to wait for.
  fn: () => void useAutopilotStore.getState().refetchShown(),
});
