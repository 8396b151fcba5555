// The numbers of numbered list items. Consecutive items count up; any other block restarts the numbering.

import { nestRefs } from './block-dispatcher.ts';
import { blocksVersion } from './block-subscriptions.ts';
import { readBlock, shownBlocks } from './read-blocks.ts';
import { useFromStructure } from './use-blocks.ts';

/** Numbers by parent, computed once per change for all items. */
let counted = { tick: -1, numbers: new Map<string, Map<string, number>>() };

function numbersBelow(parentId: string): Map<string, number> {
  if (counted.tick !== blocksVersion()) counted = { tick: blocksVersion(), numbers: new Map() };
  let numbers = counted.numbers.get(parentId);
  if (!numbers) {
    numbers = new Map();
    let count = 0;
    for (const { to_id } of nestRefs(parentId)) {
      count = readBlock(to_id)?.type === 'numbered_list_item' ? count + 1 : 0;
      if (!numbers.has(to_id)) numbers.set(to_id, count);
    }
    counted.numbers.set(parentId, numbers);
  }
  return numbers;
}

export function useListMarker(blockId: string, numbered: boolean): string {
  return useFromStructure(() => {
    if (!numbered) return '•';
    const parentId = shownBlocks().nestRefOf(blockId)?.from_id;
    return `${(parentId && numbersBelow(parentId).get(blockId)) || 1}.`;
  });
}
