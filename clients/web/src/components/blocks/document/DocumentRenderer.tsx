// A rich-text document on a page. This file imports the editor, so it is loaded on demand.

import { BlockEditor } from '@/components/block-editor/block-editor.tsx';
import { BlockChrome } from '../BlockChrome.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { useFocusWhenNew } from '../use-focus-when-new.ts';
import { useDocumentText } from './use-document-text.ts';

export default function DocumentRenderer({ block }: BlockRendererProps) {
  const { text, onChange } = useDocumentText(block);
  const box = useFocusWhenNew(block.id);
  return (
    <BlockChrome block={block}>
      <div ref={box} className="my-1 min-h-16 rounded-md border py-2">
        <BlockEditor initialContent={text} onChange={onChange} label="Document" />
      </div>
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
