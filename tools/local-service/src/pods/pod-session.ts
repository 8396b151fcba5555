// What runs inside a pod, whatever its mode: the relay attaches clients to it, services steer it.
import type { RelayClient } from './relay-client.ts';
import type { TerminalSize } from './relay-frames.ts';
import type { TerminalNotice } from './terminal-sequences.ts';

/** "executing" while it works, "waiting" for an answer, else "idle". */
export type AgentStatus = 'executing' | 'waiting' | 'idle';

/** Clients may come back to the pod afterwards, unless it ends for good. */
export type Ending = 'for good' | 'to restart' | 'with the service';

/** What a session reports about itself. */
export interface PodSessionEvents {
  agentStatus(status: AgentStatus): void;
  title(title: string): void;
  /** A program sends the user a notification. */
  notice(notice: TerminalNotice): void;
  /** The program ended by itself. */
  exit(exitCode: number): void;
}

export interface TaskOutcome {
  /** "failed" when the agent could not do it, "interrupted" when a user or the end of its pod stopped it. */
  result: 'done' | 'failed' | 'interrupted';
  /** What the agent has said. */
  reply: string;
}

export interface PodSession {
  readonly agentStatus: AgentStatus;
  attach(client: RelayClient): void;
  detach(client: RelayClient): void;
  /** A frame from a client; types that mean nothing to this session are ignored. */
  receive(client: RelayClient, type: number, payload: Buffer): void;
  resize(size: TerminalSize): void;
  /**
   * Gives it a task, as if typed and sent. An agent's outcome comes back once it has ended, none when the service ended;
   * a shell runs the text as a command and tells nothing of it.
   */
  prompt(text: string): Promise<TaskOutcome>;
  /** Answers a message to the agent in a channel, also while it works on a task. Terminals can't. */
  ask?(text: string): Promise<string>;
  interrupt(): void;
  /** Ends the program and every connection to it; from then on the session reports nothing. */
  dispose(ending: Ending): void;
}
