// The texts of a block as users read them.

import type { Block } from '@corvantile/state/blocks/block-records.ts';

/** The text of a paragraph, heading, list item and the like. */
export function readBlockText({ data, text }: Pick<Block, 'data' | 'text'>): string {
  if (typeof data.text === 'string') return data.text;
  return typeof text === 'string' ? text : '';
}

/** A text in the block's data. */
export function textField({ data }: Pick<Block, 'data'>, key: string, absent = ''): string {
  const value = data[key];
  return typeof value === 'string' ? value : absent;
}

export interface PageDisplay {
  title: string;
  icon?: string;
}

/** The title and icon of a page, wherever it is mentioned. */
export function pageDisplayMeta(block: Pick<Block, 'data' | 'text'> | undefined): PageDisplay {
  const title = (block && (textField(block, 'title').trim() || block.text?.trim())) || 'Untitled';
  const icon = block?.data.icon;
  return typeof icon === 'string' ? { title, icon } : { title };
}
