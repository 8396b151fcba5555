// The organisation's autopilot controllers, and the iterations and the thinking of each.
import {
  AutopilotControllerSchema,
  type GetIterationsResponse,
  GetIterationsResponseSchema,
  ListAutopilotControllersResponseSchema,
} from '@corvantile/schema/autopilot';
import {
  AppendIterationRequestSchema,
  InsertControllerRequestSchema,
  PatchControllerRequestSchema,
  RemoveControllerRequestSchema,
  ReplaceCachedControllersRequestSchema,
  ReplaceCachedIterationsRequestSchema,
  SetCurrentControllerRequestSchema,
  UpdateThinkingRequestSchema,
} from '@corvantile/schema/autopilot_state';
import { dataOf, isKnownEvent, type RealtimeEvent } from '../events/realtime-event.ts';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import { parseJsonList, parseJsonObject } from '../messages/json-text.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { derivedList, oncePerRecord } from '../records/derived-list.ts';
import { RecentReplies } from '../records/recent-replies.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import {
  ACTIVE_AUTOPILOT_PHASES,
  type CachedAutopilotController,
  type CachedAutopilotIteration,
  type CachedAutopilotThinking,
} from './autopilot-records.ts';
import {
  cacheToControllerSnapshot,
  cacheToIterationSnapshot,
  controllerToCache,
  controllerView,
  iterationToCache,
  iterationView,
  type StoredController,
  type StoredIteration,
  snapshotToController,
  snapshotToIteration,
} from './autopilot-state-records.ts';

/** Most entries of the thinking history: all of it is sent to every window with each new entry. */
const KEPT_THINKING = 50;

/**
 * One shared empty list, so that asking twice for an unknown key hands the same object to
 * `iterationViews`; a new `[]` at each call would look like a change.
 */
const NO_ITERATIONS: readonly StoredIteration[] = [];

/**
 * The "record" here is the whole list: the views belong to one list object, and a changed list is
 * a new object.
 */
const iterationViews = oncePerRecord((iterations: readonly StoredIteration[]) =>
  iterations.map(iterationView),
);

/**
 * The text is kept beside its parsed form to be passed on unaltered and to be compared with the
 * next one. `record` is null when the text holds no JSON object.
 */
interface Thinking {
  text: string;
  record: CachedAutopilotThinking | null;
}

/**
 * Used both in the core and in the windows. The core learns from events and passes its state on
 * through the `...Bytes` and `...Json` methods; a window takes that in with `applySnapshot`.
 * Either can also take replies of the service. Since a reply may be older than what was heard
 * while it was under way, changes are noted with their times, and replies go through `takeReply`,
 * which is given the means to lay newer records back over them.
 */
export class AutopilotCache {
  readonly #controllers = new RecordList<StoredController, string>(
    (controller) => controller.autopilot_controller_key,
  );
  /**
   * When controllers last changed or were removed, by key, to be weighed against the time at which
   * a reply was asked for.
   */
  readonly #changeTimes = new ChangeTimes<string>();
  /**
   * By the iteration's own id, without the controller's key; the lookup in
   * `applyFetchedIterations` therefore searches the one controller's list.
   */
  readonly #heardIterations = new ChangeTimes<StoredIteration['id']>();
  /**
   * Notes that the list was fetched here, which makes `applySnapshot` merge the core's list
   * instead of replacing this one.
   */
  readonly #replies = new RecentReplies<'controllers'>();
  /** By the controller's key. */
  readonly #iterationReplies = new RecentReplies<string>();
  readonly #controllerViews = derivedList(controllerView);
  readonly #iterations = new Map<string, readonly StoredIteration[]>();
  readonly #thinking = new Map<string, Thinking>();
  /**
   * JSON text of a list, oldest first. Kept as text because it is handed to windows in that form.
   */
  readonly #thinkingHistory = new Map<string, string>();
  /**
   * Held apart from the list: events, patches and snapshots change the list's records and leave
   * this one as it was set.
   */
  #current: StoredController | null = null;

  /** Lists and records are the same objects until something changes. */
  get controllers(): readonly CachedAutopilotController[] {
    return this.#controllerViews(this.#controllers.items);
  }

  /** The pod's first controller in an active phase. */
  activeController(podKey: string): CachedAutopilotController | undefined {
    return this.controllers.find(
      (controller) => controller.pod_key === podKey && ACTIVE_AUTOPILOT_PHASES.includes(controller.phase),
    );
  }

  /** Oldest first. */
  iterations(controllerKey: string): readonly CachedAutopilotIteration[] {
    return iterationViews(this.#iterationsOf(controllerKey));
  }

  thinking(controllerKey: string): CachedAutopilotThinking | null {
    return this.#thinking.get(controllerKey)?.record ?? null;
  }

  /**
   * The stored records, not the views of `controllers`: fields that are undefined are missing from
   * the text rather than filled with defaults.
   */
  controllersJson(): string {
    return JSON.stringify(this.#controllers.items);
  }

  currentControllerJson(): string | null {
    return this.#current && JSON.stringify(this.#current);
  }

  /** The pod's first controller in any phase. */
  getControllerByPodKeyJson(podKey: string): string | null {
    const controller = this.#controllers.items.find((candidate) => candidate.pod_key === podKey);
    return controller ? JSON.stringify(controller) : null;
  }

  /**
   * Null means that nothing was ever stored for the key, while a fetched empty list gives "[]".
   * `iterations` gives an empty list in both cases.
   */
  getIterationsJson(controllerKey: string): string | null {
    const iterations = this.#iterations.get(controllerKey);
    return iterations ? JSON.stringify(iterations) : null;
  }

  /** As received. */
  getThinkingJson(controllerKey: string): string | null {
    return this.#thinking.get(controllerKey)?.text ?? null;
  }

  getThinkingHistoryJson(controllerKey: string): string | null {
    return this.#thinkingHistory.get(controllerKey) ?? null;
  }

  /** With a key that controller alone, where it is on the list. */
  controllersBytes(key?: string): Uint8Array {
    return encodeMessage(ReplaceCachedControllersRequestSchema, {
      controllers: this.#controllers.pick(key).map(cacheToControllerSnapshot),
    });
  }

  currentControllerBytes(): Uint8Array {
    return currentControllerMessage(this.#current);
  }

  /**
   * Chooses as `activeController` does, but among stored records, whose phase may be absent; an
   * absent one counts as not active. Without a match the result has length 0.
   */
  controllerByPodKeyBytes(podKey: string): Uint8Array {
    return currentControllerMessage(
      this.#controllers.items.find(
        (controller) =>
          controller.pod_key === podKey && ACTIVE_AUTOPILOT_PHASES.includes(controller.phase ?? ''),
      ),
    );
  }

  /**
   * For a key without iterations this still encodes the key, so the bytes aren't empty.
   * `applySnapshot` then reads them as "there are none", not as "nothing told".
   */
  iterationsBytes(controllerKey: string): Uint8Array {
    return encodeMessage(ReplaceCachedIterationsRequestSchema, {
      autopilotControllerKey: controllerKey,
      iterations: this.#iterationsOf(controllerKey).map(cacheToIterationSnapshot),
    });
  }

  setCurrentController(request: EncodedMessage): void {
    const { controller } = decodeMessage(SetCurrentControllerRequestSchema, request);
    // Replaces the whole record without merging; a request that holds no controller unsets it.
    this.#current = controller ? snapshotToController(controller) : null;
  }

  insertController(request: EncodedMessage): void {
    const { controller } = decodeMessage(InsertControllerRequestSchema, request);
    if (controller) this.#learn(snapshotToController(controller));
  }

  patchController(request: EncodedMessage): void {
    const { autopilotControllerKey, controller } = decodeMessage(PatchControllerRequestSchema, request);
    if (!controller) return;
    this.#changeTimes.note(autopilotControllerKey);
    // The snapshot form names its absent fields as undefined, so the spread clears them: a patch
    // without a prompt removes the prompt. `id` and `user_takeover` aren't in that form and stay.
    // An unknown key changes nothing on the list.
    this.#controllers.update(autopilotControllerKey, (old) => ({
      ...old,
      ...snapshotToController(controller),
    }));
  }

  /** The current controller stays even when it is the one removed. */
  removeController(request: EncodedMessage): void {
    const key = decodeMessage(RemoveControllerRequestSchema, request).autopilotControllerKey;
    this.#controllers.remove(key);
    // Noted as a removal so that a list asked for before it can't bring the controller back.
    this.#changeTimes.noteRemoval(key);
  }

  appendIteration(request: EncodedMessage): void {
    const { autopilotControllerKey, iteration } = decodeMessage(AppendIterationRequestSchema, request);
    if (!iteration) return;
    this.#iterations.set(autopilotControllerKey, [
      ...this.#iterationsOf(autopilotControllerKey),
      snapshotToIteration(iteration),
    ]);
  }

  /**
   * Sets the latest thinking alone; entries are added to the history by events, in `applyEvent`.
   */
  updateThinking(request: EncodedMessage): void {
    const { autopilotControllerKey, thinkingJson } = decodeMessage(UpdateThinkingRequestSchema, request);
    this.#setThinking(autopilotControllerKey, thinkingJson);
  }

  /** `askedAt`: when the reply was asked for. Events about a controller since then are newer. */
  applyFetchedControllers(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListAutopilotControllersResponseSchema, reply);
    // The replacement runs inside `#takeReply`, so that controllers changed since `askedAt` can be
    // put back over the reply's older state.
    this.#takeReply(askedAt, () => this.#controllers.replaceAll(items.map(controllerToCache)));
    this.#replies.note('controllers');
  }

  applyFetchedIterations(controllerKey: string, reply: EncodedMessage, askedAt?: number): void {
    // The reply's items aren't read for a controller key; it comes from the argument.
    const fetched = decodeMessage(GetIterationsResponseSchema, reply).items.map((iteration) =>
      iterationToCache(iteration, controllerKey),
    );
    // The same guard as for controllers, by iteration id. It has no `remove`, as iterations aren't
    // removed one by one.
    this.#heardIterations.takeReply(askedAt, () => this.#setIterations(controllerKey, fetched), {
      find: (id) => this.#iterationsOf(controllerKey).find((iteration) => iteration.id === id),
      keep: (known) => this.#putIteration(controllerKey, known),
    });
    this.#iterationReplies.note(controllerKey);
  }

  applyFetchedCurrentController(reply: EncodedMessage, askedAt?: number): void {
    const controller = controllerToCache(decodeMessage(AutopilotControllerSchema, reply));
    const key = controller.autopilot_controller_key;
    this.#takeReply(askedAt, () => this.#merge(controller));
    // Read back from the list because the merged record may hold newer fields than the reply. The
    // reply itself serves when the key isn't on the list, as after a removal since the asking.
    this.#current = this.#controllers.find(key) ?? controller;
    // Dated to the asking, not to now: the reply is only known to be as new as that.
    if (askedAt) this.#changeTimes.note(key, askedAt);
  }

  /** Takes in a realtime event, in the core. */
  applyEvent(event: RealtimeEvent): void {
    if (!isKnownEvent(event)) return;
    switch (event.type) {
      case 'autopilot:created':
      case 'autopilot:status_changed':
      case 'autopilot:terminated': {
        const { controller } = dataOf(event);
        if (controller) this.#learn(controllerToCache(controller));
        break;
      }
      case 'autopilot:iteration': {
        const { autopilotControllerKey: key, iteration } = dataOf(event);
        if (iteration) this.#takeIteration(key, iteration);
        break;
      }
      case 'autopilot:thinking': {
        const { autopilotControllerKey: key, thinkingJson } = dataOf(event);
        const thinking = parseJsonObject(thinkingJson);
        // Text that isn't a JSON object leaves both the latest thinking and the history as they
        // were.
        if (!thinking) return;
        this.#setThinking(key, thinkingJson);
        // The history is parsed, extended and written again at each event. With 50 entries kept,
        // the 51st pushes out the oldest. A repeated text is added here too, although
        // `#setThinking` skips it.
        const history = [...parseJsonList(this.#thinkingHistory.get(key)), thinking];
        this.#thinkingHistory.set(key, JSON.stringify(history.slice(-KEPT_THINKING)));
        break;
      }
    }
  }

  /** The core's newer state: all controllers or `isPart` of them, and what belongs to the one with the key, where given. */
  applySnapshot(
    controllers: EncodedMessage,
    controllerKey: string,
    iterations: EncodedMessage,
    thinkingJson: string,
    thinkingHistoryJson: string,
    isPart = false,
  ): void {
    // The old objects, to be compared by identity below: an unchanged record stays the same
    // object, so what isn't in this set is new or was changed.
    const before = new Set(this.#controllers.items);
    const told = decodeMessage(ReplaceCachedControllersRequestSchema, controllers).controllers;
    const records = told.map(snapshotToController);
    // `replaceAll` drops the controllers that the message doesn't name. Merging keeps them, as is
    // needed for a part, and after a fetch of this cache's own, which may have brought controllers
    // that the core hasn't told of.
    if (isPart || this.#replies.includes('controllers')) for (const record of records) this.#merge(record);
    else this.#controllers.replaceAll(records);
    for (const controller of this.#controllers.items) {
      // Noted as heard now, so that a reply asked for earlier doesn't lay older fields over it.
      if (!before.has(controller)) this.#changeTimes.note(controller.autopilot_controller_key);
    }
    // An empty key means that the snapshot holds nothing beyond the controllers.
    if (!controllerKey) return;
    // No bytes leave the known iterations alone; a message with an empty list, as
    // `iterationsBytes` makes it, can clear them.
    if (iterations.length > 0) {
      const before = new Set(this.#iterationsOf(controllerKey));
      const told = decodeMessage(ReplaceCachedIterationsRequestSchema, iterations).iterations;
      const records = told.map(snapshotToIteration);
      if (this.#iterationReplies.includes(controllerKey))
        for (const record of records) this.#putIteration(controllerKey, record);
      else this.#setIterations(controllerKey, records);
      for (const iteration of this.#iterationsOf(controllerKey)) {
        // Iterations that stayed the same objects keep the time noted before.
        if (!before.has(iteration)) this.#heardIterations.note(iteration.id);
      }
    }
    // Empty texts likewise mean "not told". There is no way to unset the thinking by a snapshot.
    if (thinkingJson) this.#setThinking(controllerKey, thinkingJson);
    if (thinkingHistoryJson) this.#thinkingHistory.set(controllerKey, thinkingHistoryJson);
  }

  clear(): void {
    this.#controllers.clear();
    this.#iterations.clear();
    this.#thinking.clear();
    this.#thinkingHistory.clear();
    this.#current = null;
  }

  /**
   * Binds the change times to the list: `find` looks up a changed record, `keep` lays it over the
   * reply, and `remove` takes out again what was removed since the asking.
   */
  #takeReply(askedAt: number | undefined, take: () => void): void {
    this.#changeTimes.takeReply(askedAt, take, {
      find: (key) => this.#controllers.find(key),
      keep: (known) => this.#merge(known),
      remove: (key) => this.#controllers.remove(key),
    });
  }

  /**
   * For news that counts as of now. `#merge` alone is for records whose time is handled by the
   * caller, such as those of replies.
   */
  #learn(record: StoredController): void {
    this.#merge(record);
    this.#changeTimes.note(record.autopilot_controller_key);
  }

  /** Fields that the record's form doesn't have keep their values. */
  #merge(record: StoredController): void {
    const key = record.autopilot_controller_key;
    // `update` tells whether the key was known; an unknown controller goes to the end of the list.
    if (!this.#controllers.update(key, (old) => ({ ...old, ...record }))) this.#controllers.append([record]);
  }

  /** An iteration is reported again as it goes on. */
  #takeIteration(controllerKey: string, iteration: GetIterationsResponse['items'][number]): void {
    const record = iterationToCache(iteration, controllerKey);
    this.#putIteration(controllerKey, record);
    this.#heardIterations.note(record.id);
  }

  #putIteration(controllerKey: string, record: StoredIteration): void {
    const known = this.#iterationsOf(controllerKey);
    const position = known.findIndex(({ id }) => id === record.id);
    // A known id keeps its place: with ids 1, 2 and a new record for 1, the order stays 1, 2. The
    // record is replaced whole, not merged, and `with` copies the list, so holders of the old one
    // see no change.
    this.#setIterations(controllerKey, position < 0 ? [...known, record] : known.with(position, record));
  }

  #iterationsOf(controllerKey: string): readonly StoredIteration[] {
    return this.#iterations.get(controllerKey) ?? NO_ITERATIONS;
  }

  #setIterations(controllerKey: string, iterations: readonly StoredIteration[]): void {
    // All lists pass through `keepIfSame` here, so that equal content keeps the old objects and
    // their views.
    this.#iterations.set(controllerKey, keepIfSame(this.#iterationsOf(controllerKey), iterations));
  }

  #setThinking(controllerKey: string, text: string): void {
    // Parsing the same text again would give a new object, and readers of `thinking` would take it
    // for a change.
    if (this.#thinking.get(controllerKey)?.text === text) return;
    this.#thinking.set(controllerKey, {
      text,
      record: (parseJsonObject(text) as CachedAutopilotThinking | undefined) ?? null,
    });
  }
}

function currentControllerMessage(controller: StoredController | null | undefined): Uint8Array {
  // Empty bytes are also how protobuf encodes a message without fields, so `setCurrentController`
  // would read them as "no controller".
  if (!controller) return NO_BYTES;
  return encodeMessage(SetCurrentControllerRequestSchema, {
    controller: cacheToControllerSnapshot(controller),
  });
}
