// In which line each line of a merged document is nested.

import type { Line } from './flat-document.ts';
import { chosenOf } from './merge-fields.ts';
import type { MergedLine } from './merged-lines.ts';

/** As the user who changed the nesting has it; one level up when that parent is gone. */
export function parentsOf(lines: readonly MergedLine[]): Map<MergedLine, MergedLine | undefined> {
  const merged = new Map<Line, MergedLine>();
  for (const line of lines) for (const source of line.sources) if (source) merged.set(source, line);
  /** The last line so far with words of a line: a user may have pressed Enter in it, or joined it to another. */
  const holders = new Map<Line, MergedLine>();
  const parentIn = (source: Line | undefined): MergedLine | undefined => {
    for (let parent = source?.parent; parent; parent = parent.parent) {
      const found = holders.get(parent) ?? merged.get(parent);
      if (found) return found;
    }
    return undefined;
  };
  const parents = new Map<MergedLine, MergedLine | undefined>();
  const isWithin = (line: MergedLine | undefined, parent: MergedLine) => {
    let above = line;
    while (above && above !== parent) above = parents.get(above);
    return above === parent;
  };
  let last: MergedLine | undefined;
  for (const line of lines) {
    const [base, one, other] = line.sources;
    const [own, theirs] = [parentIn(one ?? base ?? other), parentIn(other ?? base ?? one)];
    const former = base ? parentIn(base) : undefined;
    let parent = own;
    if (base && own === former) parent = theirs;
    else if (own !== theirs && !(base && theirs === former))
      parent = chosenOf(own?.id, theirs?.id) === own?.id ? own : theirs;
    // A new line stays below the one under which it was written, also when that one was moved.
    while (!base && parent && !isWithin(last, parent)) parent = parents.get(parent);
    // Two users may have nested two lines in each other.
    if (isWithin(parent, line)) parent = undefined;
    parents.set(line, parent);
    last = line;
    for (const origin of line.origins) holders.set(origin, line);
  }
  return parents;
}
