// The button that stands for a block as long as it has no content, and leads to some. A new block has the focus here.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useAutoFocusIfPending } from './use-auto-focus.ts';

export interface BlockPlaceholderProps {
  block: Block;
  icon: ReactNode;
  onClick: () => void;
  /** The content is on its way. */
  busy?: boolean;
  children: ReactNode;
}

export function BlockPlaceholder({ block, icon, onClick, busy = false, children }: BlockPlaceholderProps) {
  return (
    <button
      type="button"
      // biome-ignore lint/a11y/noAutofocus: only a block that was just inserted
      autoFocus={useAutoFocusIfPending(block.id)}
      aria-disabled={busy}
      onClick={() => !busy && onClick()}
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
