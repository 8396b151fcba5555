// The texts of a block as people read them.

import type { Block } from '@corvantile/state/blocks/block-records.ts';

/** The text of a block that is made of text. */
export function readBlockText({ data, text }: Pick<Block, 'data' | 'text'>): string {
  if (typeof data.text === 'string') return data.text;
  return typeof text === 'string' ? text : '';
}

/** A field of its data that holds text. */
export function textField({ data }: Pick<Block, 'data'>, key: string, absent = ''): string {
  const value = data[key];
  return typeof value === 'string' ? value : absent;
}

export interface PageDisplay {
  title: string;
  icon?: string;
}

/** How a page is called wherever it is named. */
export function pageDisplayMeta(block: Pick<Block, 'data' | 'text'> | undefined): PageDisplay {
  const title = (block && (textField(block, 'title').trim() || block.text?.trim())) || 'Untitled';
  const icon = block?.data.icon;
  return typeof icon === 'string' ? { title, icon } : { title };
}
