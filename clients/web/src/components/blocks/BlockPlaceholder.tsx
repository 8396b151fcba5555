// The button in place of a block without content, which lets the user add some. It takes the focus in a new block.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useAutoFocusIfPending } from './use-auto-focus.ts';
import { useFocusOnContent } from './use-focus-on-content.ts';

export interface BlockPlaceholderProps {
  block: Block;
  icon: ReactNode;
  onClick: () => void;
  /** The content is being uploaded. */
  busy?: boolean;
  children: ReactNode;
}

export function BlockPlaceholder({ block, icon, onClick, busy = false, children }: BlockPlaceholderProps) {
  const focusContentLater = useFocusOnContent(block.id);
  const use = () => {
    if (busy) return;
    focusContentLater();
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
