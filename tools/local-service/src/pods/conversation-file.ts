// A conversation with an agent on the disk, one line an event: a service that is killed in the middle of a sentence has
// lost nothing before it, and a pod that starts again goes on with all that was said.
import { appendFileSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { readJsonObject } from '../frame/json-object.ts';
import type { AgentEvent, SessionState } from './agent-conversation.ts';

/** A prompt is queued until the agent begins with it and shows it as a message of its user. */
export type KeptEvent = AgentEvent | { type: 'promptQueued'; text: string };

interface KeptEntry {
  at: number;
  event: KeptEvent;
}

export interface KeptConversation {
  events: { at: number; event: AgentEvent }[];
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

  /** A full disk ends no conversation. */
  append(event: KeptEvent): void {
    try {
      appendFileSync(this.#path, lineOf({ at: Date.now(), event }));
    } catch (error) {
      if (!this.#hasFailed) console.warn('A conversation goes on without being kept:', error);
      this.#hasFailed = true;
    }
  }

  /**
   * What the next program goes on with. The same pod also gets what it was still to do: its queue, and a task that waited
   * for an answer, so that it asks once more. Nothing is done twice by that, since what it asked for has not happened.
   * Another pod has its own queue, permissions and model.
   */
  takeUp(by: 'same pod' | 'another pod'): KeptConversation {
    const kept = readConversation(this.#path);
    if (by === 'another pod') {
      const events = kept.events.filter(({ event }) => event.type !== 'configChanged');
      const isSame = events.length === kept.events.length && kept.queued.length === 0;
      return isSame ? kept : this.#write({ ...kept, events, queued: [] });
    }
    const begin = kept.events.findLastIndex(
      ({ event }) => event.type === 'contentChunk' && event.role === 'user',
    );
    const task = kept.events[begin]?.event;
    if (kept.lastState !== 'waiting_permission' || task?.type !== 'contentChunk') return kept;
    const events = kept.events.slice(0, begin);
    return this.#write({ events, queued: [task.text, ...kept.queued], lastState: 'idle' });
  }

  #write(kept: KeptConversation): KeptConversation {
    const queued = kept.queued.map((text) => ({
      at: Date.now(),
      event: { type: 'promptQueued', text } as const,
    }));
    // A service that is killed meanwhile finds the former one.
    writeFileSync(`${this.#path}.new`, [...kept.events, ...queued].map(lineOf).join(''));
    renameSync(`${this.#path}.new`, this.#path);
    return kept;
  }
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
    kept.events.push({ at, event });
  }
  return kept;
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
