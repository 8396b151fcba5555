// A page block: title and content when it is the open page, a link on any other page.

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
 * The depth decides what is drawn: at 0 an editable title above the page's nested blocks, at any
 * greater depth a link that selects the page. A title edit goes to `write` as the new field value,
 * together with the text and the merge base that the field passes along. Enter in the title
 * commits the typed text first and then calls `addFirst` for an empty paragraph.
 */
export function PageRenderer({ block, depth }: BlockRendererProps) {
  const { write, addFirst } = useBlockEdits(block);
  const isNew = useAutoFocusIfPending(block.id);
  // Has to follow the hooks above, because React needs the same hooks in the same order on every
  // render, even when the depth changes.
  if (depth > 0) return <SubPageLink block={block} />;
  return (
    <section>
      <EditableText
        value={textField(block, 'title')}
        onChange={(title, mergeBase) => write({ title }, { text: title, ...mergeBase })}
        onEnter={() => addFirst('paragraph', { text: '' }, '')}
        placeholder="Untitled page"
        autoFocus={isNew}
        selectsAll
        className="pt-8 pb-3 font-semibold text-title"
      />
      <NestChildren parentId={block.id} depth={depth} isPage />
    </section>
  );
}

function SubPageLink({ block }: Pick<BlockRendererProps, 'block'>) {
  const selectPage = useSelectPage();
  // The file icon stands in only when `icon` is null or undefined.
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
