// What the console of the Quenby agent shows of a pod: the agent's background work, schedules, tasks and settings.
import { type JsonObject, parseJsonObject } from '../messages/json-text.ts';

export interface ConsoleSession {
  readonly bg_tasks: readonly unknown[];
  readonly crons: readonly unknown[];
  readonly tasks: readonly unknown[];
  readonly topology: readonly unknown[];
  readonly mcp: readonly unknown[];
  readonly thread_goal: unknown;
  readonly mode: unknown;
  readonly thinking: unknown;
  readonly model: unknown;
}

const NEW_SESSION: ConsoleSession = {
  bg_tasks: [],
  crons: [],
  tasks: [],
  topology: [],
  mcp: [],
  thread_goal: null,
  mode: null,
  thinking: null,
  model: null,
};

/** The console's fields that the payload carries, laid over what is known. Lists stay lists. */
function merged(known: ConsoleSession, payload: JsonObject): ConsoleSession {
  const fields = (Object.keys(NEW_SESSION) as (keyof ConsoleSession)[]).filter(
    (field) =>
      payload[field] !== undefined && (!Array.isArray(NEW_SESSION[field]) || Array.isArray(payload[field])),
  );
  return { ...known, ...Object.fromEntries(fields.map((field) => [field, payload[field]])) };
}

export class ConsoleSessions {
  readonly #sessions = new Map<string, ConsoleSession>();

  /** The same object until something changes. */
  session(podKey: string): ConsoleSession | null {
    return this.#sessions.get(podKey) ?? null;
  }

  /** An event changes the fields that it carries, and no others. */
  applyEvent(podKey: string, json: string): void {
    const payload = parseJsonObject(json);
    if (payload) this.#sessions.set(podKey, merged(this.session(podKey) ?? NEW_SESSION, payload));
  }

  applySnapshot(podKey: string, json: string): void {
    const payload = parseJsonObject(json);
    if (payload) this.#sessions.set(podKey, merged(NEW_SESSION, payload));
  }

  clear(podKey: string): void {
    this.#sessions.delete(podKey);
  }
}
