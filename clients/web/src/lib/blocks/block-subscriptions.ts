// Notifies screens of changed blocks. This file imports nothing about blocks, so every module can use it.

import { KeyedListeners } from '@/lib/window/keyed-listeners.ts';

/** What a subscriber reads: one block by its id; the structure, which changes of texts don't affect; or anything. */
export type Subject = { readonly block: string } | 'structure' | 'anything';

type Listener = () => void;

const listeners = { structure: new Set<Listener>(), anything: new Set<Listener>() };
const blockListeners = new KeyedListeners();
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
    ? [...changed].flatMap((id) => blockListeners.of(id))
    : [...listeners.structure, ...blockListeners.all()];
  try {
    for (const listener of [...concerned, ...listeners.anything]) listener();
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
  return blockListeners.subscribe(subject.block, listener);
}
