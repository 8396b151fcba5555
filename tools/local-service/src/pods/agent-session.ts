// An agent-mode pod: plays the demonstration agent over the agent protocol, and in a terminal for clients that show the
// pod as one. The conversation survives a restart.

import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { AgentConversation, type AgentEvent } from './agent-conversation.ts';
import {
  type AgentVoice,
  answerColleague,
  answerPrompt,
  hasKnownTask,
  type Question,
  type ToolOutcome,
} from './agent-script.ts';
import { AgentTerminal, type PermissionAnswer } from './agent-terminal.ts';
import type { ConversationFile, KeptConversation } from './conversation-file.ts';
import type { AgentStatus, Ending, PodSession, PodSessionEvents, TaskOutcome } from './pod-session.ts';
import type { RelayClient } from './relay-client.ts';
import { decodeSize, encodeJsonFrame, type TerminalSize } from './relay-frames.ts';
import { TerminalStream } from './terminal-stream.ts';

/**
 * Runs the agent of a pod: prompts from clients, the terminal and callers wait in one queue, and
 * `#runTasks` works them off one at a time through the script. Whatever happens on the way becomes
 * an event, which `#emit` applies to the conversation, stores, sends to the attached clients and
 * shows in the terminal. A permission request or question holds the task on a promise until
 * `#answer` resolves it or an interrupt rejects it. On start, the stored events are replayed
 * first, then an unfinished task is closed and the queued prompts are taken up.
 */
export interface AgentOptions {
  folder: string;
  size: TerminalSize;
  /** Where the conversation is kept, and what has been said in it so far. */
  file: ConversationFile;
  kept: KeptConversation;
  /**
   * Runs behind the prompts that were still queued in `kept`.
   */
  firstPrompt?: string | undefined;
  /**
   * A name that the conversation doesn't support is ignored, and the mode stays `default`.
   */
  permissionMode?: string | undefined;
  model?: string | undefined;
  /** No user follows the work, so what needs a permission is refused instead of asked for. */
  isUnattended: boolean;
  /** What the commands that it runs find in their environment. */
  environment: Record<string, string>;
  /** Pause between two pieces of text. */
  paceMs: number;
}

type PermissionResponse = { type: 'permission_response'; requestId: string } & PermissionAnswer;

type Command =
  | { type: 'prompt'; prompt: string }
  | { type: 'interrupt' }
  | PermissionResponse
  | { type: 'set_permission_mode'; mode: string };

/**
 * `Bash` is in neither set, so `acceptEdits` lets `Write` through but not a command.
 */
const EDITING_TOOLS = new Set(['Write']);
const READING_TOOLS = new Set(['ListFiles', 'Read']);
/** The loop's author reads it in the results of the run. */
const NOT_ALLOWED_TO_LOOP =
  "the loop's agent settings don't allow this without asking, and nobody is there to ask";

export class AgentSession implements PodSession {
  readonly #options: AgentOptions;
  readonly #events: PodSessionEvents;
  readonly #conversation = new AgentConversation();
  readonly #stream: TerminalStream;
  readonly #terminal: AgentTerminal;
  /**
   * New for each instance, so a session restored after a restart has another id than before.
   */
  readonly #sessionId = randomUUID();
  /**
   * Tasks not yet begun, oldest first; `answered` settles the promise that `prompt` gave out.
   */
  readonly #waiting: { text: string; answered: (outcome: TaskOutcome) => void }[] = [];
  /**
   * Resolvers of the open requests by request id. A request without an entry here can't be
   * answered.
   */
  readonly #answers = new Map<string, (answer: PermissionAnswer) => void>();
  /** Tools that the user has allowed for the rest of the session. */
  readonly #allowed = new Set<string>();
  /**
   * Set as long as `#runTasks` is running, with a new controller for each task. `prompt` starts
   * the loop only when this is undefined, so two tasks never run side by side.
   */
  #work: AbortController | undefined;
  /** What the agent has said to the task at hand. */
  #reply = '';
  /**
   * Once set, events are no longer stored and state changes no longer reported.
   */
  #ending: Ending | undefined;

  constructor(options: AgentOptions, events: PodSessionEvents) {
    this.#options = options;
    this.#events = events;
    this.#stream = new TerminalStream(options.size);
    const { permissionMode = '' } = options;
    // An agent's settings may name modes that this stand-in for it doesn't have.
    if (this.#conversation.supportedPermissionModes.includes(permissionMode)) {
      this.#conversation.permissionMode = permissionMode;
    }
    // Nobody is there to answer, so `default` would leave the task waiting. A mode such as
    // `acceptEdits` stays, and `#mayUse` refuses what it doesn't cover.
    if (options.isUnattended && this.#conversation.permissionMode === 'default') {
      this.#conversation.permissionMode = 'dontAsk';
    }
    if (options.model) this.#conversation.model = options.model;
    this.#terminal = new AgentTerminal({
      // A terminal needs the carriage return to begin the next line at the left edge.
      print: (text) => this.#stream.write(Buffer.from(text.replaceAll('\n', '\r\n'))),
      prompt: (text) => this.#take(text),
      interrupt: () => this.interrupt(),
      answer: (requestId, answer) => this.#answer(requestId, answer),
    });
    // Needs the stream and the terminal, so it comes after both. Queued prompts start running in
    // here, which means that `agentStatus` can be called on the events before the constructor
    // returns.
    this.#restore(options.kept);
    if (options.firstPrompt) this.#take(options.firstPrompt);
    // If a task has begun, `#runTasks` shows the prompt when the queue is empty.
    if (!this.#work) this.#terminal.showPrompt();
  }

  get agentStatus(): AgentStatus {
    const { state } = this.#conversation;
    return state === 'processing' ? 'executing' : state === 'waiting_permission' ? 'waiting' : 'idle';
  }

  attach(client: RelayClient): void {
    this.#stream.attach(client);
    // Events from before are known to this client only through the snapshot; later ones reach it
    // through `#emit`, as one of the stream's clients.
    this.#sendSnapshot(client);
  }

  detach(client: RelayClient): void {
    this.#stream.detach(client);
  }

  receive(client: RelayClient, type: number, payload: Buffer): void {
    if (type === MsgType.AcpCommand) this.#command(client, payload);
    else if (type === MsgType.Input) this.#terminal.type(payload.toString());
    else if (type === MsgType.Resync) {
      this.#stream.sendSnapshot(client);
      this.#sendSnapshot(client);
    } else if (type === MsgType.Resize) {
      const size = decodeSize(payload);
      if (size) this.resize(size);
    }
  }

  resize(size: TerminalSize): void {
    this.#stream.resize(size);
  }

  /**
   * Queues a task without storing it, unlike `#take`. The promise resolves when the task is over
   * and stays open if the service ends first.
   */
  prompt(text: string): Promise<TaskOutcome> {
    const { promise, resolve } = Promise.withResolvers<TaskOutcome>();
    this.#waiting.push({ text, answered: resolve });
    // The loop sets `#work` before its first await, so a second call right after this one only
    // adds to the queue.
    if (!this.#work) void this.#runTasks();
    return promise;
  }

  /** A message that asks for work becomes a task like any other; a mere question is answered at once. */
  async ask(text: string): Promise<string> {
    // The quick answer goes past the queue and the conversation: it doesn't wait for a running
    // task and clients don't see it.
    return hasKnownTask(text) ? (await this.prompt(text)).reply : answerColleague(this.#options.folder);
  }

  /** Ends the task at hand; the prompts behind it come next. */
  interrupt(): void {
    // The waits of the script and open requests reject through this signal. Without a task it does
    // nothing.
    this.#work?.abort();
  }

  dispose(ending: Ending): void {
    this.#ending = ending;
    // The queue is emptied before the interrupt, so the loop finds no next task when the current
    // one stops.
    for (const { answered } of this.#waiting.splice(0)) {
      // When the service ends, callers get no outcome: they would record a result that the task never had.
      if (ending !== 'with the service') answered({ result: 'interrupted', reply: '' });
    }
    this.interrupt();
    this.#stream.dispose(ending);
  }

  /** Restores the conversation from before this program started. */
  #restore({ events, queued, lastState }: KeptConversation): void {
    for (const { at, event } of events) {
      // Applied directly and not through `#emit`, which would store the events a second time. The
      // old time keeps their order.
      this.#conversation.apply(event, at);
      if (event.type !== 'permissionRequest') this.#terminal.show(event);
    }
    // Requests from before have no resolver in `#answers` any more, so showing them as open would
    // offer a question that nobody can answer.
    this.#conversation.state = 'idle';
    this.#conversation.pendingPermissions.clear();
    if (lastState !== 'idle') {
      // Without a result these tools would stay `running` in every snapshot.
      for (const { toolCallId } of this.#conversation.runningTools) {
        const errorMessage = 'Interrupted';
        this.#emit({ type: 'toolCallResult', toolCallId, success: false, resultText: '', errorMessage });
      }
      this.#emit({ type: 'log', level: 'warn', message: 'The agent was stopped during this task' });
      // Emitted directly: the state was just set to `idle`, so `#setState` would see no change and
      // the file would not get the event.
      this.#emit({ type: 'sessionState', state: 'idle' });
    }
    // These come from the file already, so they go to `prompt`; `#take` would store them again.
    for (const text of queued) void this.prompt(text);
  }

  /** A task from a user. It is stored at once, so that a restart of the service loses no queued task. */
  #take(text: string): void {
    this.#options.file.append({ type: 'promptQueued', text });
    void this.prompt(text);
  }

  async #runTasks(): Promise<void> {
    // The queue is looked at anew after each task, so prompts that come in meanwhile are done by
    // the same loop.
    for (let task = this.#waiting.shift(); task; task = this.#waiting.shift()) {
      const work = new AbortController();
      this.#work = work;
      this.#reply = '';
      this.#emit({ type: 'contentChunk', text: task.text, role: 'user' });
      this.#setState('processing');
      let result: TaskOutcome['result'];
      try {
        // A task that ends without an error can still have failed, for example when the user
        // refused the command.
        result = (await answerPrompt(this.#voice(work.signal), task.text)) ? 'done' : 'failed';
      } catch (error) {
        // An interrupt arrives here as a rejection too; the signal tells it from a real error.
        result = work.signal.aborted ? 'interrupted' : 'failed';
        if (result === 'failed') {
          // The error becomes the reply only if the agent had said nothing yet.
          this.#reply ||= (error as Error).message;
          this.#emit({ type: 'log', level: 'error', message: (error as Error).message });
        }
      }
      if (work.signal.aborted) {
        this.#terminal.tell('Interrupted');
        // An interrupt withdraws open requests without an event, so clients learn of it from the
        // snapshot.
        this.#sendSnapshots();
      }
      // When the service ends the promise stays open, as for the waiting tasks in `dispose`. With
      // any other ending the task counts as interrupted, whatever it reached.
      if (this.#ending !== 'with the service') {
        task.answered(this.#ending ? { result: 'interrupted', reply: '' } : { result, reply: this.#reply });
      }
    }
    // There is no await between finding the queue empty and this line, so no prompt can slip in
    // and be left without a loop.
    this.#work = undefined;
    this.#setState('idle');
    this.#terminal.showPrompt();
  }

  #voice(interrupted: AbortSignal): AgentVoice {
    const speak = async (text: string, event: (piece: string) => AgentEvent) => {
      for (const piece of text.match(/\S+\s*|\s+/g) ?? []) {
        this.#emit(event(piece));
        // Rejects on an interrupt, which ends the script in the middle of its sentence; the pieces
        // sent so far stay in the conversation.
        await wait(this.#options.paceMs, undefined, { signal: interrupted });
      }
    };
    return {
      folder: this.#options.folder,
      environment: this.#options.environment,
      interrupted,
      say: (text) => speak(text, (piece) => ({ type: 'contentChunk', text: piece, role: 'assistant' })),
      think: (text) => speak(text, (piece) => ({ type: 'thinkingUpdate', text: piece })),
      plan: (steps) => this.#emit({ type: 'planUpdate', steps }),
      warn: (message) => this.#emit({ type: 'log', level: 'warn', message }),
      tool: (name, args, description, work) => this.#useTool(name, args, description, work, interrupted),
      ask: (questions) => this.#ask(questions, interrupted),
    };
  }

  /**
   * Announces the tool, gets the permission, does the work and reports a result on each way out. A
   * refusal or an error comes back as `failure`, so the script can go on; only an interrupt is
   * thrown.
   */
  async #useTool(
    toolName: string,
    args: object,
    description: string,
    work: () => Promise<string>,
    interrupted: AbortSignal,
  ): Promise<ToolOutcome> {
    const toolCallId = randomUUID();
    const argumentsJson = JSON.stringify(args);
    const finish = (success: boolean, resultText: string, errorMessage: string) =>
      this.#emit({ type: 'toolCallResult', toolCallId, success, resultText, errorMessage });
    const fail = (failure: string) => {
      finish(false, '', failure);
      return { failure };
    };
    // Comes before the permission check, so clients see the call while its request is open.
    this.#emit({
      type: 'toolCallUpdate',
      toolCallId,
      toolName,
      status: 'running',
      argumentsJson,
      timestamp: Date.now(),
    });
    try {
      if (!(await this.#mayUse(toolName, argumentsJson, description, interrupted))) {
        // In an unattended session only `default` leads to a request; in other modes the refusal
        // came from the settings, and the text says so.
        const hasAsked = !this.#options.isUnattended || this.#conversation.permissionMode === 'default';
        return fail(hasAsked ? 'Permission denied' : NOT_ALLOWED_TO_LOOP);
      }
      // Ten times the pause between words: with `paceMs` 20 the tool shows as running for 200 ms
      // before its work begins. An interrupt in that time keeps the work from starting.
      await wait(this.#options.paceMs * 10, undefined, { signal: interrupted });
      const output = await work();
      finish(true, output, '');
      return { output };
    } catch (error) {
      // The result goes out before the interrupt is thrown on, or the tool would stay `running`.
      const outcome = fail(interrupted.aborted ? 'Interrupted' : (error as Error).message);
      interrupted.throwIfAborted();
      return outcome;
    }
  }

  /**
   * Decides from the mode as it is now, so a change applies from the next tool on, not to a
   * request already open. Reading tools pass in every mode, even `dontAsk`.
   */
  async #mayUse(toolName: string, argumentsJson: string, description: string, interrupted: AbortSignal) {
    const mode = this.#conversation.permissionMode;
    if (READING_TOOLS.has(toolName) || this.#allowed.has(toolName) || mode === 'bypassPermissions')
      return true;
    if (mode === 'acceptEdits' && EDITING_TOOLS.has(toolName)) return true;
    // A user who opens the pod can choose the mode in which it asks.
    if (mode === 'dontAsk' || (this.#options.isUnattended && mode !== 'default')) return false;
    const answer = await this.#request(toolName, argumentsJson, description, interrupted);
    // Permissions are kept by tool name: a rule for `Bash` covers later commands too, until the
    // session object is gone, since the set is not stored.
    for (const update of answer.updatedInput?.updatedPermissions ?? []) {
      for (const rule of update.rules ?? []) if (rule.tool) this.#allowed.add(rule.tool);
    }
    return answer.approved;
  }

  async #ask(questions: Question[], interrupted: AbortSignal): Promise<Record<string, string> | undefined> {
    const argumentsJson = JSON.stringify({ questions });
    const answer = await this.#request(
      'AskUserQuestion',
      argumentsJson,
      questions[0]?.question ?? '',
      interrupted,
    );
    // An approval without answers gives an empty record, while undefined tells the script that the
    // user skipped the questions.
    return answer.approved ? (answer.updatedInput?.answers ?? {}) : undefined;
  }

  /**
   * Opens a request and waits for the answer, which comes from a client or the terminal by way of
   * `#answer`.
   */
  async #request(toolName: string, argumentsJson: string, description: string, interrupted: AbortSignal) {
    const requestId = randomUUID();
    const { promise, resolve, reject } = Promise.withResolvers<PermissionAnswer>();
    const giveUp = () => reject(interrupted.reason);
    interrupted.addEventListener('abort', giveUp);
    // Registered before the event goes out, so that even an immediate answer finds its resolver.
    this.#answers.set(requestId, resolve);
    this.#emit({ type: 'permissionRequest', requestId, toolName, argumentsJson, description });
    this.#setState('waiting_permission');
    try {
      return await promise;
    } finally {
      // After an answer most of this is done already and does nothing; after an interrupt it is
      // what withdraws the request.
      interrupted.removeEventListener('abort', giveUp);
      this.#answers.delete(requestId);
      this.#conversation.pendingPermissions.delete(requestId);
      this.#terminal.close(requestId);
      // After an interrupt `#runTasks` sets the next state itself.
      if (!interrupted.aborted) this.#setState('processing');
    }
  }

  /** Sends snapshots, since no event reports that a request was answered or withdrawn. */
  #sendSnapshots(besides?: RelayClient): void {
    for (const client of this.#stream.clients) if (client !== besides) this.#sendSnapshot(client);
  }

  #command(client: RelayClient, payload: Buffer): void {
    const command = parseCommand(payload);
    switch (command?.type) {
      case 'prompt':
        this.#take(command.prompt);
        break;
      case 'interrupt':
        this.interrupt();
        break;
      case 'permission_response':
        this.#answer(command.requestId, command, client);
        break;
      case 'set_permission_mode':
        this.#setPermissionMode(command.mode);
        break;
      default:
        // Told to the sender alone and not emitted, so it doesn't enter the conversation or the
        // file.
        this.#tell(client, { type: 'log', level: 'warn', message: 'The agent did not understand a command' });
    }
  }

  /** `from` is the client that knows of the answer already. */
  #answer(requestId: string, answer: PermissionAnswer, from?: RelayClient): void {
    const resolve = this.#answers.get(requestId);
    // The first answer wins. A later one, or one to a withdrawn request, finds no resolver and
    // changes nothing.
    if (!resolve) return;
    this.#answers.delete(requestId);
    this.#conversation.pendingPermissions.delete(requestId);
    this.#terminal.close(requestId, answer);
    // The request is removed before this, so the snapshots no longer hold it. They still say
    // `waiting_permission`; `processing` follows when `#request` goes on.
    this.#sendSnapshots(from);
    resolve(answer);
  }

  #setPermissionMode(mode: string): void {
    const { model, supportedPermissionModes } = this.#conversation;
    if (supportedPermissionModes.includes(mode)) {
      // Applying the event overwrites mode and model together, so the present model has to go with
      // it.
      this.#emit({ type: 'configChanged', permissionMode: mode, model });
    } else {
      const message = 'this agent has no such mode';
      this.#emit({ type: 'configChangeFailed', field: 'permission_mode', value: mode, message });
    }
  }

  #setState(state: 'idle' | 'processing' | 'waiting_permission'): void {
    if (state === this.#conversation.state || this.#ending) return;
    this.#emit({ type: 'sessionState', state });
    // Must follow the event, since `agentStatus` is derived from the state that the event sets.
    this.#events.agentStatus(this.agentStatus);
  }

  #emit(event: AgentEvent): void {
    // Applied first, so that whatever follows finds the conversation up to date.
    this.#conversation.apply(event);
    // What ends with the program is found interrupted by the next one.
    if (!this.#ending) this.#options.file.append(event);
    // Only what the agent says counts as the reply, not its thoughts or the user's prompt.
    if (event.type === 'contentChunk' && event.role === 'assistant') this.#reply += event.text;
    for (const client of this.#stream.clients) this.#tell(client, event);
    this.#terminal.show(event);
  }

  #tell(client: RelayClient, event: AgentEvent): void {
    client.send(encodeJsonFrame(MsgType.AcpEvent, { sessionId: this.#sessionId, ...event }));
  }

  #sendSnapshot(client: RelayClient): void {
    const snapshot = { sessionId: this.#sessionId, ...this.#conversation.snapshot() };
    client.send(encodeJsonFrame(MsgType.AcpSnapshot, snapshot));
    // A snapshot leaves its last message open; the state after it says whether more is to come.
    this.#tell(client, { type: 'sessionState', state: this.#conversation.state });
  }
}

/** A command as a client sent it; undefined when it is none. */
function parseCommand(payload: Buffer): Command | undefined {
  try {
    const command = JSON.parse(payload.toString());
    const wanted = { prompt: 'prompt', permission_response: 'requestId', set_permission_mode: 'mode' };
    const field = wanted[command.type as keyof typeof wanted];
    return field && typeof command[field] !== 'string' ? undefined : command;
  } catch {
    return undefined;
  }
}
