// Notifies screens of changed blocks. This file imports nothing, so every module can use it.

/** What a subscriber reads: one block by its id; the structure, which changes of texts don't affect; or anything. */
export type Subject = { readonly block: string } | 'structure' | 'anything';

type Listener = () => void;

const listeners = { structure: new Set<Listener>(), anything: new Set<Listener>() };
const blockListeners = new Map<string, Set<Listener>>();
let version = 0;
let isNotifyingNow = false;

/**
 * Lets all subscribers read their blocks again; components render only if the result differs. With `changed`, only the
 * texts and fields of these blocks have changed, and subscribers of other blocks are not called.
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

/** True while subscribers compare what they show. No block changes during that time. */
export function isNotifying(): boolean {
  return isNotifyingNow;
}

export function blocksVersion(): number {
  return version;
}

/** Returns a function that ends the subscription. */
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
