// The button that stands for a block as long as it has no content, and leads to some. A new block has the focus here.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type ReactNode, useEffect, useRef } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { elementOfBlock } from '@/lib/blocks/block-element.ts';
import { useAutoFocusIfPending } from './use-auto-focus.ts';

export interface BlockPlaceholderProps {
  block: Block;
  icon: ReactNode;
  onClick: () => void;
  /** The content is on its way. */
  busy?: boolean;
  children: ReactNode;
}

/** Not those that stand beside the block. */
const CONTENT = ':is(a, button, audio, video):not([role=toolbar] *)';

/**
 * Whoever has filled the block by keyboard goes on from what has taken the button's place. Call what it gives when the
 * button is used.
 */
export function useFocusAfterwards(blockId: string): () => void {
  const isUsed = useRef(false);
  useEffect(
    () => () => {
      if (!isUsed.current) return;
      // A dialog that closes gives the focus back first.
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        elementOfBlock(blockId)?.querySelector<HTMLElement>(CONTENT)?.focus({ preventScroll: true });
      }, 50);
    },
    [blockId],
  );
  return () => {
    isUsed.current = true;
  };
}

export function BlockPlaceholder({ block, icon, onClick, busy = false, children }: BlockPlaceholderProps) {
  const noteUse = useFocusAfterwards(block.id);
  const use = () => {
    if (busy) return;
    noteUse();
    onClick();
  };
  return (
    <button
      type="button"
      // biome-ignore lint/a11y/noAutofocus: only a block that was just inserted
      autoFocus={useAutoFocusIfPending(block.id)}
      aria-disabled={busy}
      onClick={use}
      className={cn(
        'focus-ring my-1 flex min-h-10 w-full min-w-0 flex-1 items-center gap-2 rounded-md border border-dashed px-3 py-2 text-left text-muted-foreground [&_svg]:size-4 [&_svg]:shrink-0',
        busy ? 'opacity-70 [&_svg]:animate-pulse' : 'hover:bg-accent hover:text-foreground',
      )}
    >
      {icon}
      <span className="min-w-0 truncate">{children}</span>
    </button>
  );
}
