// Ids for parts that were stored without them. They are derived from the content, so that every window gets the same
// ones.

import { isJsonObject } from '../../messages/json-text.ts';
import { shallowBlocks } from '../../messages/shallow-blocks.ts';
import { type DocumentPart, type Parts, partsBelow } from './document-part.ts';

export function hashOf(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (hash * 31 + text.charCodeAt(index)) >>> 0;
  return `${hash.toString(36)}-${text.length}`;
}

/** Gives an id to a part that has none. */
class Namer {
  readonly #met = new Map<string, number>();
  readonly #mark: string;

  constructor(mark = '') {
    this.#mark = mark;
  }

  name(part: DocumentPart): DocumentPart {
    if (!isJsonObject(part) || part.id) return part;
    // Its own id doesn't change with what is nested in it.
    const { children: _children, ...own } = part;
    const hash = hashOf(JSON.stringify(partsBelow(part).length > 0 ? own : part));
    const count = (this.#met.get(hash) ?? 0) + 1;
    this.#met.set(hash, count);
    return { ...part, id: `${hash}-${this.#mark}${count}` };
  }
}

/**
 * The parts as the editor shows them: what is nested too deep stands side by side. Drafts and waiting batches hold these ids:
 * they have to stay the same from version to version.
 */
export function withIds(parts: Parts): Parts {
  // Nested parts are counted apart, so that they change no id at the top.
  const nested = new Namer('n');
  const named = (list: Parts, namer: Namer): Parts => {
    const own = list.map((part) => namer.name(part));
    for (const [index, part] of own.entries()) {
      const below = isJsonObject(part) ? partsBelow(part) : [];
      if (below.length > 0) own[index] = { ...part, children: named(below, nested) };
    }
    return own;
  };
  return named(shallowBlocks(parts), new Namer());
}

/** Whether an id was derived here: it changes with the part's content. */
export const isMadeId = (id: string) => /^[0-9a-z]+-\d+-n?\d+$/.test(id);
