// A summary that shows or hides the block's children.

import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { NestChildren } from '../BlockRenderer.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { BlockText } from './BlockText.tsx';

/**
 * Draws a summary with a button that flips the block's stored collapsed field, and the children
 * below while the toggle is open or in use. Enter in the summary adds a paragraph as a child.
 * Comments stay visible when the children are hidden.
 */
export function ToggleRenderer({ block, depth }: BlockRendererProps) {
  const { write, addChild } = useBlockEdits(block);
  // Only the value true collapses, so a block without this field is open.
  const isCollapsed = block.data.collapsed === true;
  // Kept in this component and not written to the block. When the focus moves from one child to
  // another, the blur finds its new target inside and the value stays true. When it moves outside
  // or nowhere, the value turns false, and a collapsed toggle then unmounts its children.
  const [isInUse, setInUse] = useState(false);
  return (
    <BlockChrome block={block}>
      <div className="flex gap-0.5">
        <IconButton
          label={isCollapsed ? 'Expand' : 'Collapse'}
          aria-expanded={!isCollapsed}
          onClick={() => write({ collapsed: !isCollapsed })}
          className="size-6"
        >
          <ChevronRight className={cn(!isCollapsed && 'rotate-90')} />
        </IconButton>
        <div className="min-w-0 flex-1">
          <BlockText
            block={block}
            value={textField(block, 'summary')}
            field="summary"
            placeholder="Toggle…"
            onEnter={() => addChild('paragraph', { text: '' }, '')}
            className="py-0.5"
          />
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it only watches whether the user is editing inside */}
          <div
            onFocus={() => setInUse(true)}
            onBlur={({ currentTarget, relatedTarget }) => setInUse(currentTarget.contains(relatedTarget))}
          >
            {/* When another user closes the toggle, it stays open for a user who is editing inside. */}
            {(!isCollapsed || isInUse) && <NestChildren parentId={block.id} depth={depth} />}
          </div>
          <CommentsSection blockId={block.id} />
        </div>
      </div>
    </BlockChrome>
  );
}
