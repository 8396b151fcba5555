// Maps block types to the components that draw them. `block-renderers.ts` fills it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { BlockTypeSpec } from '@corvantile/state/blocks/record-types.ts';
import type { ComponentType } from 'react';

/** A renderer renders again only when its block changes, so it has to read everything else through hooks. */
export interface BlockRendererProps {
  block: Block;
  /** 0 for the open page, one more for each level below. */
  depth: number;
}

/** For records of the types that a workspace defines. The spec has at least one column. */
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

/** Undefined for types that this version doesn't know. */
export function rendererOf(type: string): ComponentType<BlockRendererProps> | undefined {
  return renderers.get(type);
}

export function rendererOfRecords(): ComponentType<RecordRendererProps> | undefined {
  return recordRenderer;
}
