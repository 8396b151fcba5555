// The rich-text editor for any screen: its libraries load when the first one is shown.

import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import type { BlockEditorProps } from './block-editor.tsx';
import { documentAsPlainText } from './document-text.ts';

const Editor = onDemand(
  () => import('./block-editor.tsx'),
  <Skeleton className="h-full min-h-[inherit] w-full" />,
);

/** A document that can't be shown can still be read, and copied. */
export function LazyBlockEditor(props: BlockEditorProps) {
  return (
    <TextBoundary text={() => documentAsPlainText(props.initialContent)} of={props.initialContent}>
      <Editor {...props} />
    </TextBoundary>
  );
}

LazyBlockEditor.load = Editor.load;
