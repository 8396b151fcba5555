// The window's console sessions of pods that run the Quenby agent.
import { type ConsoleSession, ConsoleSessions } from '@corvantile/state/acp/console-session.ts';

export class DesktopQuenbyManager {
  readonly #sessions = new ConsoleSessions();

  /** The live session: the same object until it changes. */
  get_session_json(podKey: string): ConsoleSession | null {
    return this.#sessions.session(podKey);
  }

  /** An event changes the fields that its payload carries. */
  dispatch_event(podKey: string, _eventType: string, json: string): void {
    this.#sessions.applyEvent(podKey, json);
  }

  dispatch_snapshot(podKey: string, json: string): void {
    this.#sessions.applySnapshot(podKey, json);
  }

  clear_session(podKey: string): void {
    this.#sessions.clear(podKey);
  }
}
