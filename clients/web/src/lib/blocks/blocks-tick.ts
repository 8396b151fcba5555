// Moves whenever the blocks of this window have changed. Imports nothing, so that everything may import it.

/** What is read: one block, by its id; where blocks stand, which no text changes; else anything. */
export type Subject = { readonly block: string } | 'places' | 'anything';

type Listener = () => void;

const followers = { places: new Set<Listener>(), anything: new Set<Listener>() };
const followersOfBlocks = new Map<string, Set<Listener>>();
let tick = 0;
let isTelling = false;

/**
 * Everything that shows blocks reads them again; what reads the same as before isn't drawn. With `changed` only the texts
 * and fields of these blocks are other ones: the thousands around them aren't asked.
 */
export function redrawBlocks(changed?: ReadonlySet<string>): void {
  tick += 1;
  isTelling = true;
  const concerned = changed
    ? [...changed].map((id) => followersOfBlocks.get(id) ?? [])
    : [followers.places, ...followersOfBlocks.values()];
  try {
    for (const listener of [...concerned, followers.anything].flatMap((each) => [...each])) listener();
  } finally {
    isTelling = false;
  }
}

/** True while everybody compares what they show: nothing changes meanwhile. */
export function isRedrawing(): boolean {
  return isTelling;
}

export function blocksTick(): number {
  return tick;
}

/** Gives what ends it. */
export function followBlocks(listener: Listener, subject: Subject = 'anything'): () => void {
  if (typeof subject === 'string') {
    followers[subject].add(listener);
    return () => {
      followers[subject].delete(listener);
    };
  }
  const { block } = subject;
  const those = followersOfBlocks.get(block) ?? new Set();
  followersOfBlocks.set(block, those.add(listener));
  return () => {
    those.delete(listener);
    if (those.size === 0 && followersOfBlocks.get(block) === those) followersOfBlocks.delete(block);
  };
}
