// Which component draws which type of block. `block-renderers.ts` fills it; whoever draws a block asks it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { BlockTypeSpec } from '@corvantile/state/blocks/record-types.ts';
import type { ComponentType } from 'react';

/** A renderer is drawn anew only when its block changes; it reads everything else through hooks. */
export interface BlockRendererProps {
  block: Block;
  /** 0 for the page or the block that is looked at, one more for every level below. */
  depth: number;
}

/** For records of the types that a workspace defines; the spec has at least one column. */
export interface RecordRendererProps extends BlockRendererProps {
  spec: BlockTypeSpec;
}

const renderers = new Map<string, ComponentType<BlockRendererProps>>();
let recordRenderer: ComponentType<RecordRendererProps> | undefined;

export function registerBlockRenderers(
  table: Readonly<Record<string, ComponentType<BlockRendererProps>>>,
): void {
  for (const [type, renderer] of Object.entries(table)) renderers.set(type, renderer);
}

export function registerRecordRenderer(renderer: ComponentType<RecordRendererProps>): void {
  recordRenderer = renderer;
}

/** Nothing for types that this version doesn't know. */
export function rendererOf(type: string): ComponentType<BlockRendererProps> | undefined {
  return renderers.get(type);
}

export function rendererOfRecords(): ComponentType<RecordRendererProps> | undefined {
  return recordRenderer;
}
