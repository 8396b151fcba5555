// Runs the pods of every runner in this process: starts and ends them, keeps their records true and tells clients.
import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { create } from '@bufbuild/protobuf';
import { PodSchema } from '@corvantile/schema/pod';
import type { EventHub } from '../frame/event-hub.ts';
import type { Store } from '../frame/store.ts';
import type { Timers } from '../frame/timers.ts';
import { notify } from '../records/notifications.ts';
import { isLive, type PodRecord, podMessage, pods } from '../records/pods.ts';
import { AgentSession } from './agent-session.ts';
import { ConversationFile } from './conversation-file.ts';
import { forgetGitKey } from './git-access.ts';
import { podEnvironment } from './pod-environment.ts';
import type { Ending, PodSession, PodSessionEvents } from './pod-session.ts';
import { cloneRepository } from './repository-clone.ts';
import { prepareSandbox, workFolder } from './sandbox.ts';
import { ShellSession } from './shell-session.ts';

export interface PodHostParts {
  store: Store;
  events: EventHub;
  timers: Timers;
  /** Holds one folder a pod. */
  folder: string;
  /** How long a pod takes to start, spread over its steps; git takes its own time. */
  startMs: number;
  /** Pause between two pieces of an agent's text. */
  agentPaceMs: number;
}

/** Everything that is decided when a pod is created; the rest follows. */
export type NewPod = Pick<
  PodRecord,
  'orgId' | 'createdById' | 'runnerId' | 'cols' | 'rows' | 'interactionMode'
> &
  Partial<Omit<PodRecord, 'id' | '$typeName'>>;

/** Whether a program is the first of its pod, or goes on after the service was started again. */
type Start = 'first' | 'again';

export type PodEnding = 'terminated' | 'completed' | 'failed' | 'error';

const KEYS = '.git-keys';
const CONVERSATIONS = '.conversations';

const START_STEPS = [
  { phase: 'preparing', progress: 10, message: 'Preparing the sandbox' },
  { phase: 'cloning', progress: 45, message: 'Cloning the repository' },
  { phase: 'starting_agent', progress: 85, message: 'Starting the agent' },
];

export class PodHost {
  readonly #parts: PodHostParts;
  readonly #sessions = new Map<string, PodSession>();
  /** The gits that clone for a pod. */
  readonly #clones = new Map<string, { abort: AbortController; ended: Promise<void> }>();
  readonly #listeners = new Set<(pod: PodRecord) => void>();

  constructor(parts: PodHostParts) {
    this.#parts = parts;
  }

  /** How fast agents speak here; what steers them keeps to the same beat. */
  get agentPaceMs(): number {
    return this.#parts.agentPaceMs;
  }

  /** Creates a pod and starts it; its progress and its running state reach clients as events. */
  create(fields: NewPod): PodRecord {
    const pod = this.add({ ...fields, status: 'initializing' });
    this.#publishPod('pod:created', pod);
    this.#start(pod);
    return pod;
  }

  /** Stores a pod's record as it is given, without events: for demonstration data. */
  add(fields: NewPod): PodRecord {
    const podKey = fields.podKey ?? newPodKey();
    const now = new Date().toISOString();
    const base = create(PodSchema, {
      podKey,
      agentStatus: 'idle',
      createdAt: now,
      startedAt: now,
      lastActivity: now,
      sandboxPath: join(this.#parts.folder, podKey),
    });
    return pods(this.#parts.store).add({ ...base, ...fields });
  }

  /** What runs in a live pod. */
  session(podKey: string): PodSession | undefined {
    return this.#sessions.get(podKey);
  }

  /** Whether a pod has no program yet but soon will. */
  isStarting(podKey: string): boolean {
    return this.#pod(podKey)?.status === 'initializing';
  }

  /** Ends a pod. */
  end(podKey: string, status: PodEnding, error?: { code: string; message: string }): void {
    const pod = this.#pod(podKey);
    this.#dropSession(podKey, 'for good');
    if (!pod || !isLive(pod)) return;
    const ended = this.#change(pod, {
      status,
      agentStatus: 'idle',
      finishedAt: new Date().toISOString(),
      ...(error ? { errorCode: error.code, errorMessage: error.message } : {}),
    });
    this.#publishStatus(status === 'terminated' ? 'pod:terminated' : 'pod:status_changed', ended);
  }

  /** Starts the program of a pod anew, in the same folder. */
  restart(podKey: string): void {
    const pod = this.#pod(podKey);
    if (!pod) return;
    this.#dropSession(podKey, 'to restart');
    const restarted = this.#change(pod, {
      status: 'initializing',
      restartCount: pod.restartCount + 1,
      lastRestartAt: new Date().toISOString(),
    });
    this.#publishPod('pod:restarting', restarted);
    this.#start(restarted);
  }

  /** Called on every change of a pod: loops and autopilots follow theirs by it. */
  onChange(listener: (pod: PodRecord) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** After a start of the service: pods that were running get fresh programs, those that were starting start again. */
  resumeAll(): void {
    for (const pod of pods(this.#parts.store).filter(isLive)) {
      if (pod.status === 'initializing') this.#start(pod);
      else this.#tryToRun(this.#change(pod, { agentStatus: 'idle' }), 'again');
    }
  }

  async dispose(): Promise<void> {
    this.#listeners.clear();
    const clones = [...this.#clones.values()];
    for (const { abort } of clones) abort.abort();
    for (const session of this.#sessions.values()) session.dispose('with the service');
    this.#sessions.clear();
    await Promise.all(clones.map(({ ended }) => ended));
    forgetGitKey(join(this.#parts.folder, KEYS));
  }

  #start(pod: PodRecord): void {
    const steps = START_STEPS.filter((step) => step.phase !== 'cloning' || pod.repository);
    const pause = this.#parts.startMs / steps.length;
    const take = ([step, ...later]: typeof START_STEPS) => {
      const current = this.#pod(pod.podKey);
      if (current?.status !== 'initializing') return;
      if (!step) {
        const running = this.#change(current, { status: 'running', startedAt: new Date().toISOString() });
        this.#publishStatus('pod:status_changed', running);
        this.#tryToRun(running, 'first');
        return;
      }
      this.#parts.events.publish(pod.orgId, 'pod:init_progress', { podKey: pod.podKey, ...step });
      const goOn = () => this.#parts.timers.after(pause, () => take(later));
      if (step.phase === 'cloning') this.#clone(current, goOn);
      else goOn();
    };
    this.#parts.timers.after(0, () => take(steps));
  }

  /** Calls back once the pod's repository is there, and ends the pod when git fails. */
  #clone(pod: PodRecord, cloned: () => void): void {
    const { podKey } = pod;
    const abort = new AbortController();
    const ended = this.#cloneOnce(pod, abort.signal).then(
      () => {
        this.#clones.delete(podKey);
        cloned();
      },
      (error: Error) => {
        this.#clones.delete(podKey);
        if (abort.signal.aborted) return;
        const { message } = error;
        this.end(podKey, 'error', { code: 'CLONE_FAILED', message });
        // The pod's pane closes as it ends. A loop tells of its runs itself.
        if (pod.loop) return;
        notify(this.#parts, pod.orgId, [pod.createdById], {
          source: 'task:completed',
          entityId: podKey,
          title: `${pod.repository?.name} could not be cloned`,
          body: message,
          link: `/workspace?pod=${podKey}`,
          priority: 'high',
        });
      },
    );
    this.#clones.set(podKey, { abort, ended });
  }

  async #cloneOnce(pod: PodRecord, signal: AbortSignal): Promise<void> {
    const folder = workFolder(this.#sandboxOf(pod), pod);
    if (!pod.origin || existsSync(folder)) return;
    const environment = this.#environmentOf(pod);
    await cloneRepository(
      { address: pod.origin.address, branch: pod.branchName || 'main', folder, environment },
      signal,
    );
  }

  #tryToRun(pod: PodRecord, start: Start): void {
    try {
      this.#run(pod, start);
    } catch (error) {
      this.end(pod.podKey, 'failed', { code: 'START_FAILED', message: (error as Error).message });
    }
  }

  #run(pod: PodRecord, start: Start): void {
    const sandbox = this.#sandboxOf(pod);
    prepareSandbox(sandbox, pod);
    const common = {
      folder: workFolder(sandbox, pod),
      environment: this.#environmentOf(pod),
      size: { cols: pod.cols || 80, rows: pod.rows || 24 },
    };
    const events = this.#eventsOf(pod.podKey);
    const session =
      pod.interactionMode === 'acp'
        ? new AgentSession({ ...common, ...this.#agentOptions(pod, start) }, events)
        : new ShellSession({ ...common, greeting: greetingOf(pod, start), firstLine: pod.routine }, events);
    this.#sessions.set(pod.podKey, session);
  }

  #agentOptions(pod: PodRecord, start: Start) {
    const { podKey, conversationOf = podKey, permissionMode, model, prompt, routine } = pod;
    const file = new ConversationFile(join(this.#parts.folder, CONVERSATIONS, conversationOf));
    const kept = file.takeUp(start === 'again' ? 'same pod' : 'another pod');
    const isUnused = kept.events.length + kept.queued.length === 0;
    return {
      file,
      kept,
      firstPrompt: (start === 'first' ? prompt : undefined) ?? (isUnused ? routine : undefined),
      permissionMode,
      model,
      isUnattended: pod.loop !== undefined,
      paceMs: this.#parts.agentPaceMs,
    };
  }

  #sandboxOf({ sandboxPath, podKey }: PodRecord): string {
    return sandboxPath ?? join(this.#parts.folder, podKey);
  }

  #environmentOf(pod: PodRecord): Record<string, string> {
    return podEnvironment(this.#parts.store, pod, this.#sandboxOf(pod), this.#keyFolder(pod.podKey));
  }

  /** Beside the pod's own folder, so that no agent commits the SSH key with its work. */
  #keyFolder(podKey: string): string {
    return join(this.#parts.folder, KEYS, podKey);
  }

  #eventsOf(podKey: string): PodSessionEvents {
    const { events } = this.#parts;
    return {
      agentStatus: (agentStatus) => {
        const pod = this.#pod(podKey);
        if (!pod || !isLive(pod)) return;
        this.#change(pod, { agentStatus, lastActivity: new Date().toISOString() });
        events.publish(pod.orgId, 'pod:agent_status_changed', { podKey, agentStatus });
      },
      title: (title) => {
        const pod = this.#pod(podKey);
        if (!pod) return;
        this.#change(pod, { title });
        events.publish(pod.orgId, 'pod:title_changed', { podKey, title });
      },
      notice: ({ title, text }) => {
        const pod = this.#pod(podKey);
        if (!pod) return;
        notify(this.#parts, pod.orgId, [pod.createdById], {
          source: 'terminal:osc',
          entityId: podKey,
          title: title || pod.alias || (pod.agent?.name ?? 'Terminal'),
          body: text,
          link: `/workspace?pod=${podKey}`,
        });
      },
      exit: (exitCode) => {
        const perpetual = this.#pod(podKey)?.perpetual;
        if (perpetual) this.restart(podKey);
        else if (exitCode === 0) this.end(podKey, 'completed');
        else this.end(podKey, 'error', { code: 'EXIT', message: `The program ended with code ${exitCode}` });
      },
    };
  }

  #dropSession(podKey: string, ends: Ending): void {
    this.#sessions.get(podKey)?.dispose(ends);
    this.#sessions.delete(podKey);
    this.#clones.get(podKey)?.abort.abort();
    forgetGitKey(this.#keyFolder(podKey));
  }

  #pod(podKey: string): PodRecord | undefined {
    return pods(this.#parts.store).find((pod) => pod.podKey === podKey);
  }

  #change(pod: PodRecord, fields: Partial<Omit<PodRecord, 'id'>>): PodRecord {
    const changed = pods(this.#parts.store).change(pod.id, fields);
    for (const listener of this.#listeners) listener(changed);
    return changed;
  }

  #publishPod(type: 'pod:created' | 'pod:restarting', pod: PodRecord): void {
    const message = podMessage(this.#parts.store, pod);
    this.#parts.events.publish(pod.orgId, type, { podKey: pod.podKey, pod: message });
  }

  #publishStatus(type: 'pod:status_changed' | 'pod:terminated', pod: PodRecord): void {
    const { podKey, status, agentStatus, errorCode, errorMessage } = pod;
    this.#parts.events.publish(pod.orgId, type, {
      podKey,
      status,
      agentStatus,
      ...(errorCode ? { errorCode, errorMessage } : {}),
    });
  }
}

/** Short enough to say, long enough to be the only one. */
function newPodKey(): string {
  return randomBytes(10).toString('hex');
}

/** Says that no agent runs here: a user who has given a task would wait for one. */
function greetingOf({ repository, branchName, prompt }: PodRecord, start: Start): string {
  const place = repository ? `${repository.name}, branch ${branchName || 'main'}` : 'an empty folder';
  const task = start === 'first' && prompt ? `No agent has your task: ${prompt}\n` : '';
  return `\x1b[1mThis is a plain shell on this machine, in ${place}.\x1b[0m
The demonstration agent works in "Conversational (ACP)" pods.
${task}\n`;
}
