// The rich-text editor for screens. Its libraries are loaded when the first editor is shown.

import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import type { BlockEditorProps } from './block-editor.tsx';
import { documentAsPlainText } from './document-text.ts';

const Editor = onDemand(
  () => import('./block-editor.tsx'),
  <Skeleton className="h-full min-h-[inherit] w-full" />,
);

/** If the editor fails, the document is shown as plain text that can be copied. */
export function LazyBlockEditor(props: BlockEditorProps) {
  return (
    <TextBoundary text={() => documentAsPlainText(props.initialContent)} of={props.initialContent}>
      <Editor {...props} />
    </TextBoundary>
  );
}

LazyBlockEditor.load = Editor.load;
