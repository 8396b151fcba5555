// The menu that "/" opens in an empty block, with the blocks to insert after it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type ReactNode, useState } from 'react';
import { makeDispatcher } from '@/lib/blocks/block-dispatcher.ts';
import { standardSlashOptions } from '@/lib/blocks/slash-options.ts';
import { SlashMenu } from '../SlashMenu.tsx';

/** Render `menu` right after the field, so that Tab moves into it. */
export function useSlashMenu(
  { id, workspace_id }: Block,
  anchorClassName: string,
): { openMenu: () => void; menu: ReactNode } {
  const [isOpen, setOpen] = useState(false);
  const menu = isOpen && (
    <SlashMenu
      open
      options={standardSlashOptions(makeDispatcher(workspace_id), id)}
      onClose={() => setOpen(false)}
      anchorClassName={anchorClassName}
    />
  );
  return { openMenu: () => setOpen(true), menu };
}
