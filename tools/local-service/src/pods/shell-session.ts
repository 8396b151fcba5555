// A terminal pod: a real shell in the pod's folder.

import { basename } from 'node:path';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { type IPty, spawn } from '@lydell/node-pty';
import type { AgentStatus, Ending, PodSession, PodSessionEvents, TaskOutcome } from './pod-session.ts';
import { ProgramAnswers } from './program-answers.ts';
import type { RelayClient } from './relay-client.ts';
import { decodeSize, type TerminalSize } from './relay-frames.ts';
import { PROGRAM_PATH, systemShell } from './system-shell.ts';
import { TerminalInput } from './terminal-input.ts';
import { noticesIn, titleIn } from './terminal-sequences.ts';
import { TerminalStream } from './terminal-stream.ts';

/** How long a program must run before the pod counts as busy, and how often that is looked at. */
const STATUS_PAUSE_MS = 400;
/** Long enough for a program to see that its terminal has another size. */
const OTHER_SIZE_MS = 30;

export interface ShellOptions {
  folder: string;
  size: TerminalSize;
  environment: Record<string, string>;
  /** Typed into the shell, which then starts at once. */
  firstLine?: string | undefined;
  /** Shown before the shell's first prompt. */
  greeting?: string | undefined;
}

export class ShellSession implements PodSession {
  agentStatus: AgentStatus = 'idle';
  readonly #options: ShellOptions;
  readonly #events: PodSessionEvents;
  readonly #stream: TerminalStream;
  readonly #answers: ProgramAnswers;
  #pty: IPty | undefined;
  #input: TerminalInput | undefined;
  #statusTimer: NodeJS.Timeout | undefined;
  #otherSizeTimer: NodeJS.Timeout | undefined;
  #title = '';
  #isOver = false;

  constructor(options: ShellOptions, events: PodSessionEvents) {
    this.#options = options;
    this.#events = events;
    this.#stream = new TerminalStream(options.size, {
      setPaused: (isPaused) => (isPaused ? this.#pty?.pause() : this.#pty?.resume()),
      drawAgain: () => this.#drawAgain(),
    });
    this.#answers = new ProgramAnswers(this.#stream.clients);
    if (options.greeting) this.#stream.write(Buffer.from(options.greeting.replaceAll('\n', '\r\n')));
    if (options.firstLine) this.#start();
  }

  attach(client: RelayClient): void {
    this.#start();
    this.#stream.attach(client);
  }

  detach(client: RelayClient): void {
    this.#stream.detach(client);
  }

  receive(client: RelayClient, type: number, payload: Buffer): void {
    if (type === MsgType.Input) {
      if (this.#answers.accepts(payload, client)) this.#write(payload);
    } else if (type === MsgType.Resync) this.#stream.sendSnapshot(client);
    else if (type === MsgType.Resize) {
      const size = decodeSize(payload);
      if (size) this.resize(size);
    }
  }

  resize(size: TerminalSize): void {
    this.#stream.resize(size);
    this.#resizePty(size);
  }

  async prompt(text: string): Promise<TaskOutcome> {
    this.#write(Buffer.from(`${text}\r`));
    return { result: 'done', reply: '' };
  }

  interrupt(): void {
    this.#write(Buffer.from('\x03'));
  }

  dispose(ending: Ending): void {
    if (!this.#isOver) this.#pty?.kill();
    this.#isOver = true;
    this.#input?.dispose();
    clearTimeout(this.#statusTimer);
    clearTimeout(this.#otherSizeTimer);
    this.#stream.dispose(ending);
  }

  /** Programs that fill the screen draw all of it whenever its size changes. No client is told of the other size. */
  #drawAgain(): void {
    if (this.#otherSizeTimer) return;
    const { cols, rows } = this.#stream.size;
    this.#resizePty({ cols, rows: rows > 1 ? rows - 1 : rows + 1 });
    this.#otherSizeTimer = setTimeout(() => {
      this.#otherSizeTimer = undefined;
      this.#resizePty(this.#stream.size);
    }, OTHER_SIZE_MS);
  }

  #resizePty({ cols, rows }: TerminalSize): void {
    if (this.#isOver) return;
    try {
      this.#pty?.resize(cols, rows);
    } catch {
      // The shell ended a moment ago; its exit is about to be reported.
    }
  }

  /** The shell starts when it is first needed, so that a service with many pods starts quickly. */
  #start(): void {
    if (this.#pty || this.#isOver) return;
    const pty = this.#spawn();
    if (!pty) return;
    this.#pty = pty;
    this.#input = new TerminalInput(pty);
    // Without an encoding the terminal gives bytes, although its type says otherwise. On Windows it always gives text.
    pty.onData((data: string | Buffer) => this.#read(typeof data === 'string' ? Buffer.from(data) : data));
    pty.onExit(({ exitCode }) => {
      if (this.#isOver) return;
      this.#isOver = true;
      clearTimeout(this.#statusTimer);
      this.#events.exit(exitCode);
    });
    if (this.#options.firstLine) this.#input.write(Buffer.from(`${this.#options.firstLine}\r`));
  }

  #spawn(): IPty | undefined {
    const { command, args } = systemShell();
    const { folder, environment } = this.#options;
    try {
      return spawn(command, args, {
        name: 'xterm-256color',
        ...this.#stream.size,
        cwd: folder,
        env: environment,
        encoding: null,
      });
    } catch (error) {
      this.#isOver = true;
      this.#stream.write(Buffer.from(`The shell cannot start: ${(error as Error).message}\r\n`));
      setImmediate(() => this.#events.exit(127));
      return undefined;
    }
  }

  #write(bytes: Buffer): void {
    this.#start();
    if (this.#isOver || !this.#input || this.#input.write(bytes)) return;
    const refusal = 'Nothing was pasted: the program would have more than 16 MB still to read.';
    this.#stream.write(Buffer.from(`\r\n\x1b[33m${refusal}\x1b[0m\r\n`));
  }

  #read(bytes: Buffer): void {
    if (this.#isOver) return;
    this.#answers.read(bytes);
    this.#stream.write(bytes);
    for (const notice of noticesIn(bytes)) this.#events.notice(notice);
    const title = titleIn(bytes)?.replace(PROGRAM_PATH, '');
    if (title !== undefined && title !== this.#title) {
      this.#title = title;
      this.#events.title(title);
    }
    this.#statusTimer ??= setTimeout(() => this.#judgeStatus(), STATUS_PAUSE_MS);
  }

  #judgeStatus(): void {
    this.#statusTimer = undefined;
    const busy = this.#runsProgram();
    const status: AgentStatus = busy ? 'executing' : 'idle';
    // A program without output ends unnoticed, so a busy shell is checked again.
    if (busy) this.#statusTimer = setTimeout(() => this.#judgeStatus(), STATUS_PAUSE_MS);
    if (status === this.agentStatus) return;
    this.agentStatus = status;
    this.#events.agentStatus(status);
  }

  #runsProgram(): boolean {
    // Windows doesn't tell which program runs.
    if (!this.#pty || process.platform === 'win32') return false;
    return basename(this.#pty.process) !== basename(systemShell().command);
  }
}
