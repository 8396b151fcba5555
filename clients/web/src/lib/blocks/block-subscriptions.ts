// Moves whenever the blocks of this window have changed. Imports nothing, so that everything may import it.

/** What is read: one block, by its id; where blocks stand, which no text changes; else anything. */
export type Subject = { readonly block: string } | 'structure' | 'anything';

type Listener = () => void;

const listeners = { structure: new Set<Listener>(), anything: new Set<Listener>() };
const blockListeners = new Map<string, Set<Listener>>();
let version = 0;
let isNotifyingNow = false;

/**
 * Everything that shows blocks reads them again; what reads the same as before isn't drawn. With `changed` only the texts
 * and fields of these blocks are other ones: the thousands around them aren't asked.
 */
export function redrawBlocks(changed?: ReadonlySet<string>): void {
  version += 1;
  isNotifyingNow = true;
  const concerned = changed
    ? [...changed].map((id) => blockListeners.get(id) ?? [])
    : [listeners.structure, ...blockListeners.values()];
  try {
    for (const listener of [...concerned, listeners.anything].flatMap((each) => [...each])) listener();
  } finally {
    isNotifyingNow = false;
  }
}

/** True while everybody compares what they show: nothing changes meanwhile. */
export function isNotifying(): boolean {
  return isNotifyingNow;
}

export function blocksVersion(): number {
  return version;
}

/** Gives what ends it. */
export function subscribeToBlocks(listener: Listener, subject: Subject = 'anything'): () => void {
  if (typeof subject === 'string') {
    listeners[subject].add(listener);
    return () => {
      listeners[subject].delete(listener);
    };
  }
  const { block } = subject;
  const those = blockListeners.get(block) ?? new Set();
  blockListeners.set(block, those.add(listener));
  return () => {
    those.delete(listener);
    if (those.size === 0 && blockListeners.get(block) === those) blockListeners.delete(block);
  };
}
