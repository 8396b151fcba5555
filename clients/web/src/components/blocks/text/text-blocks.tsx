// The simple text blocks: paragraph, heading, quote, list items, list container and divider.

import { cn } from '@/components/ui/class-names.ts';
import { readBlockText, textField } from '@/lib/blocks/block-texts.ts';
import { useListMarker } from '@/lib/blocks/list-markers.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { NestChildren } from '../BlockRenderer.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import { EditableText } from '../EditableText.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { useAutoFocusIfPending } from '../use-auto-focus.ts';
import { BlockText } from './BlockText.tsx';
import { useSlashMenu } from './use-slash-menu.tsx';

/** The children and comments of a block, below its text. */
export function BelowText({ block, depth }: BlockRendererProps) {
  // The depth is handed on as it came, not raised here. Comments come after the children, so they
  // stand below the whole nest.
  return (
    <>
      <NestChildren parentId={block.id} depth={depth} />
      <CommentsSection blockId={block.id} />
    </>
  );
}

/**
 * Passes no onEnter, unlike a list item, so Enter is left to BlockText.
 */
export function ParagraphRenderer({ block, depth }: BlockRendererProps) {
  // The classes place the menu against the relative wrapper, which holds only the text, so it
  // opens right below the text and not below the children.
  const { openMenu, menu } = useSlashMenu(block, 'top-full left-0');
  return (
    <BlockChrome block={block}>
      <div className="relative">
        <BlockText
          block={block}
          value={readBlockText(block)}
          placeholder="Write something or press / for options"
          onSlashOnEmpty={openMenu}
          className="py-0.5"
        />
        {menu}
      </div>
      <BelowText block={block} depth={depth} />
    </BlockChrome>
  );
}

/**
 * The key is the level that HeadingRenderer has settled on. The margin in `above` goes to the
 * chrome around the whole block, while `text` styles only the heading's own text, so children keep
 * their size.
 */
const HEADING_LOOK = {
  1: { above: 'mt-5', text: 'text-[20px]/7' },
  2: { above: 'mt-4', text: 'text-[17px]/6' },
  3: { above: 'mt-3', text: 'py-0.5 text-base' },
};

export function HeadingRenderer({ block, depth }: BlockRendererProps) {
  // Anything but the numbers 2 and 3 becomes 1: a missing level, 4 or the string "2". The lookup
  // below therefore finds an entry for each block.
  const level = block.data.level === 2 || block.data.level === 3 ? block.data.level : 1;
  const look = HEADING_LOOK[level];
  return (
    <BlockChrome block={block} className={look.above}>
      <BlockText
        block={block}
        value={readBlockText(block)}
        placeholder={`Heading ${level}`}
        className={cn('mb-1 font-semibold', look.text)}
      />
      <BelowText block={block} depth={depth} />
    </BlockChrome>
  );
}

/**
 * Children and comments are inside the blockquote, so the line at its left runs along them as
 * well. The muted italics apply to the quote's own text only.
 */
export function QuoteRenderer({ block, depth }: BlockRendererProps) {
  return (
    <BlockChrome block={block}>
      <blockquote className="my-1 border-boundary border-l-2 pl-3">
        <BlockText
          block={block}
          value={readBlockText(block)}
          placeholder="Quote…"
          className="py-0.5 text-muted-foreground italic"
        />
        <BelowText block={block} depth={depth} />
      </blockquote>
    </BlockChrome>
  );
}

/**
 * Serves both kinds of list item. Any type other than "numbered_list_item" is treated as a bullet.
 */
export function ListItemRenderer({ block, depth }: BlockRendererProps) {
  const isNumbered = block.type === 'numbered_list_item';
  // Called for bullets too, because a hook has to run in each render; the flag tells it which kind
  // of marker is wanted.
  const marker = useListMarker(block.id, isNumbered);
  const { addAfter } = useBlockEdits(block);
  return (
    <BlockChrome block={block}>
      <div className="flex gap-2">
        <span className="min-w-5 shrink-0 py-0.5 text-right text-muted-foreground tabular-nums">
          {marker}
        </span>
        <div className="min-w-0 flex-1">
          <BlockText
            block={block}
            value={readBlockText(block)}
            placeholder={isNumbered ? 'List item' : 'Bullet item'}
            onEnter={() => addAfter(block.type, { text: '' }, '')}
            className="py-0.5"
          />
          <BelowText block={block} depth={depth} />
        </div>
      </div>
    </BlockChrome>
  );
}

/**
 * The container has a name of its own in an EditableText, written with its merge base. The
 * children are indented behind a line, and no comments section is drawn, which is why BelowText
 * isn't used.
 */
export function ListRenderer({ block, depth }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  return (
    <BlockChrome block={block}>
      <EditableText
        value={textField(block, 'name')}
        onChange={(name, mergeBase) => write({ name }, mergeBase)}
        placeholder="List"
        autoFocus={useAutoFocusIfPending(block.id)}
        className="py-0.5 font-medium"
      />
      <div className="border-l pl-4">
        <NestChildren parentId={block.id} depth={depth} />
      </div>
    </BlockChrome>
  );
}

/**
 * Draws just a rule, without text, children or comments. It is the one block here that passes
 * canHide={false} to its chrome.
 */
export function DividerRenderer({ block }: BlockRendererProps) {
  return (
    <BlockChrome block={block} canHide={false}>
      <div className="py-3">
        <hr />
      </div>
    </BlockChrome>
  );
}
