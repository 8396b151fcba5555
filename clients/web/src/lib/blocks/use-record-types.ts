// The record types that a workspace defines, as far as they are loaded.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import {
  BLOCK_TYPE_TYPEDEF,
  type BlockTypeSpec,
  buildSpecMap,
} from '@corvantile/state/blocks/record-types.ts';
import { shownBlocks } from './read-blocks.ts';
import { useFromBlocks } from './use-blocks.ts';

export type BlockTypeSpecs = ReadonlyMap<string, BlockTypeSpec>;

const NO_SPECS: BlockTypeSpecs = new Map();

/** Derived once however many ask, and anew only after a change of a definition. */
let derived: {
  version: number;
  from: object;
  definitions: readonly Block[];
  specs: Map<string, BlockTypeSpecs>;
} = {
  version: -1,
  from: {},
  definitions: [],
  specs: new Map(),
};

export function readBlockTypeSpecs(workspaceId: string): BlockTypeSpecs {
  const blocks = shownBlocks();
  const { version } = blocks;
  if (derived.version !== version || derived.from !== blocks) {
    const definitions: Block[] = [];
    blocks.forEachBlock((block) => {
      if (block.type === BLOCK_TYPE_TYPEDEF) definitions.push(block);
    });
    const isSame =
      definitions.length === derived.definitions.length &&
      definitions.every((definition, index) => definition === derived.definitions[index]);
    derived = { version, from: blocks, definitions, specs: isSame ? derived.specs : new Map() };
  }
  let specs = derived.specs.get(workspaceId);
  if (!specs) {
    specs = buildSpecMap(derived.definitions, workspaceId);
    derived.specs.set(workspaceId, specs);
  }
  return specs;
}

export function useBlockTypeSpecs(workspaceId: string | null | undefined): BlockTypeSpecs {
  return useFromBlocks(() => (workspaceId ? readBlockTypeSpecs(workspaceId) : NO_SPECS));
}

export function useBlockTypeSpec(workspaceId: string, typeKey: string): BlockTypeSpec | undefined {
  return useFromBlocks(() => readBlockTypeSpecs(workspaceId).get(typeKey));
}
