// The record types that a workspace defines.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import {
  BLOCK_TYPE_TYPEDEF,
  type BlockTypeSpec,
  buildSpecMap,
} from '@corvantile/state/blocks/record-types.ts';
import { blocksOfType } from './blocks-of-type.ts';
import { useFromBlocks } from './use-blocks.ts';

export type BlockTypeSpecs = ReadonlyMap<string, BlockTypeSpec>;

/**
 * Shared, so that without a workspace the hook hands out the same empty map on each read.
 */
const NO_SPECS: BlockTypeSpecs = new Map();

/** Derived once for all callers, and again after a definition has changed. */
let derived: { from: readonly Block[]; specs: Map<string, BlockTypeSpecs> } = { from: [], specs: new Map() };

export function readBlockTypeSpecs(workspaceId: string): BlockTypeSpecs {
  const definitions = blocksOfType(BLOCK_TYPE_TYPEDEF);
  // Compared by identity: the maps are reused as long as `blocksOfType` returns the same array. A
  // new array drops the maps of all workspaces at once, because they were all built from the
  // former one.
  if (derived.from !== definitions) derived = { from: definitions, specs: new Map() };
  let specs = derived.specs.get(workspaceId);
  if (!specs) {
    specs = buildSpecMap(definitions, workspaceId);
    derived.specs.set(workspaceId, specs);
  }
  return specs;
}

export function useBlockTypeSpecs(workspaceId: string | null | undefined): BlockTypeSpecs {
  return useFromBlocks(() => (workspaceId ? readBlockTypeSpecs(workspaceId) : NO_SPECS));
}

export function useBlockTypeSpec(workspaceId: string, typeKey: string): BlockTypeSpec | undefined {
  // Undefined for a key that the workspace doesn't define. This shares the map of
  // `readBlockTypeSpecs`, so looking up one type builds nothing of its own.
  return useFromBlocks(() => readBlockTypeSpecs(workspaceId).get(typeKey));
}
