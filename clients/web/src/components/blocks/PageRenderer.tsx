// A page: looked at, its title and everything on it; on another page, a link to it.

import { FileText } from 'lucide-react';
import { pageDisplayMeta, textField } from '@/lib/blocks/block-texts.ts';
import { useSelectPage } from '@/lib/blocks/page-query.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from './BlockChrome.tsx';
import { NestChildren } from './BlockRenderer.tsx';
import { EditableText } from './EditableText.tsx';
import type { BlockRendererProps } from './renderer-table.ts';
import { useAutoFocusIfPending } from './use-auto-focus.ts';

/**
 * Blocks that are scrolled out of sight cost no layout. What stands beside a block (handle, toolbar) is inside of its
 * group, which is as wide as the page; the group that has the focus may reach beyond it, as with a menu.
 */
const OUT_OF_SIGHT =
  '-mr-(--page-end) -ml-(--page-start) pr-(--page-end) pl-(--page-start) [contain-intrinsic-size:auto_750px] [content-visibility:auto] [overflow-clip-margin:6px] focus-within:[content-visibility:visible]';

export function PageRenderer({ block, depth }: BlockRendererProps) {
  const { write, addFirst } = useBlockEdits(block);
  const isNew = useAutoFocusIfPending(block.id);
  if (depth > 0) return <SubPageLink block={block} />;
  return (
    <section>
      <EditableText
        value={textField(block, 'title')}
        onChange={(title, former) => write({ title }, { text: title, former })}
        onEnter={() => addFirst('paragraph', { text: '' }, '')}
        placeholder="Untitled page"
        autoFocus={isNew}
        selectsAll
        className="pt-8 pb-3 font-semibold text-title"
      />
      <NestChildren parentId={block.id} depth={depth} groupClassName={OUT_OF_SIGHT} />
    </section>
  );
}

function SubPageLink({ block }: Pick<BlockRendererProps, 'block'>) {
  const selectPage = useSelectPage();
  const { title, icon } = pageDisplayMeta(block);
  return (
    <BlockChrome block={block}>
      <button
        type="button"
        onClick={() => selectPage(block.id)}
        className="focus-ring flex h-7 max-w-full items-center gap-2 rounded-sm px-1 font-medium hover:bg-accent"
      >
        <span className="flex size-5 shrink-0 items-center justify-center">
          {icon ?? <FileText className="size-4 text-muted-foreground" />}
        </span>
        <span className="truncate underline decoration-border underline-offset-4">{title}</span>
      </button>
    </BlockChrome>
  );
}
