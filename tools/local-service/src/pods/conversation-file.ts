// A conversation with an agent on the disk, one line an event: a service that is killed in the middle of a sentence has
// lost nothing before it, and a pod that starts again goes on with all that was said.
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { renameSync } from '@corvantile/host-contract/rename.ts';
import { readJsonObject } from '../frame/json-object.ts';
import type { AgentEvent, SessionState } from './agent-conversation.ts';

/** A prompt is queued until the agent begins with it and shows it as a message of its user. */
export type KeptEvent = AgentEvent | { type: 'promptQueued'; text: string };

interface KeptEntry {
  at: number;
  event: KeptEvent;
}

interface ConversationEvent {
  at: number;
  event: AgentEvent;
}

export interface KeptConversation {
  events: ConversationEvent[];
  /** Prompts that the agent has taken and not begun with. */
  queued: string[];
  /** Anything but "idle" when the program ended in the middle of a task. */
  lastState: SessionState;
}

export class ConversationFile {
  readonly #path: string;
  #hasFailed = false;

  constructor(path: string) {
    this.#path = path;
    mkdirSync(dirname(path), { recursive: true });
  }

  append(event: KeptEvent): void {
    this.#keep(() => appendFileSync(this.#path, lineOf({ at: Date.now(), event })));
  }

  /**
   * What the next program goes on with. The same pod also gets what it was still to do: its queue, and a task that waited
   * for an answer, so that it asks once more. Nothing is done twice by that, since what it asked for has not happened.
   * Another pod has its own queue, permissions and model.
   */
  takeUp(by: 'same pod' | 'another pod'): KeptConversation {
    const kept = readConversation(this.#path);
    const goesOn = by === 'another pod' ? forAnotherPod(kept) : withOpenTaskQueued(kept);
    const conversation = { ...goesOn, events: newestOf(goesOn.events) };
    this.#write(conversation);
    return conversation;
  }

  #write({ events, queued }: KeptConversation): void {
    const prompts = queued.map((text) => ({
      at: Date.now(),
      event: { type: 'promptQueued', text } as const,
    }));
    // A service that is killed meanwhile finds the former one.
    this.#keep(() => {
      writeFileSync(`${this.#path}.new`, [...events, ...prompts].map(lineOf).join(''));
      renameSync(`${this.#path}.new`, this.#path);
    });
  }

  /** A full disk ends no conversation. */
  #keep(work: () => void): void {
    try {
      work();
    } catch (error) {
      if (!this.#hasFailed) console.warn('A conversation goes on without being kept:', error);
      this.#hasFailed = true;
    }
  }
}

function forAnotherPod(kept: KeptConversation): KeptConversation {
  return { ...kept, events: kept.events.filter(({ event }) => event.type !== 'configChanged'), queued: [] };
}

function withOpenTaskQueued(kept: KeptConversation): KeptConversation {
  const begin = kept.events.findLastIndex(isTask);
  const task = kept.events[begin]?.event;
  if (kept.lastState !== 'waiting_permission' || task?.type !== 'contentChunk') return kept;
  return { events: kept.events.slice(0, begin), queued: [task.text, ...kept.queued], lastState: 'idle' };
}

/** A loop may go on with one conversation for years. */
const MOST_EVENTS = 1000;

function newestOf(events: ConversationEvent[]): ConversationEvent[] {
  const surplus = events.length - MOST_EVENTS;
  if (surplus <= 0) return events;
  const begin = events.findIndex((entry, index) => index >= surplus && isTask(entry));
  return events.slice(begin < 0 ? surplus : begin);
}

function isTask({ event }: ConversationEvent): boolean {
  return event.type === 'contentChunk' && event.role === 'user';
}

function readConversation(path: string): KeptConversation {
  const kept: KeptConversation = { events: [], queued: [], lastState: 'idle' };
  for (const { at, event } of readEntries(path)) {
    if (event.type === 'promptQueued') {
      kept.queued.push(event.text);
      continue;
    }
    if (event.type === 'contentChunk' && event.role === 'user') {
      const place = kept.queued.indexOf(event.text);
      if (place >= 0) kept.queued.splice(place, 1);
    }
    if (event.type === 'sessionState') kept.lastState = event.state;
    if (!continues(kept.events.at(-1)?.event, event)) kept.events.push({ at, event });
  }
  return kept;
}

/** Agents speak word by word: what belongs together becomes one event. */
function continues(last: AgentEvent | undefined, event: AgentEvent): boolean {
  const isSaid = event.type === 'contentChunk' && last?.type === 'contentChunk' && last.role === event.role;
  const isThought = event.type === 'thinkingUpdate' && last?.type === 'thinkingUpdate';
  if (!isSaid && !isThought) return false;
  last.text += event.text;
  return true;
}

/** The line break stands first: what follows half a line, written by a service that was killed, is whole again. */
const lineOf = (entry: KeptEntry) => `\n${JSON.stringify(entry)}`;

function readEntries(path: string): KeptEntry[] {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    // Nothing has been said yet.
    return [];
  }
  return text.split('\n').flatMap((line) => {
    const entry = readJsonObject(line) as Partial<KeptEntry> | undefined;
    return typeof entry?.event?.type === 'string' && typeof entry.at === 'number' ? [entry as KeptEntry] : [];
  });
}
