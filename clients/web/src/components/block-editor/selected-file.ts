// A picture or another file that was just inserted is selected, and the user writes on. The editor would drop what is typed, and
// replace the file with what is pasted.

import { NodeSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { startLineAt } from './line-below.ts';

/** If a block without text is selected, moves the caret to a new line below it. */
export function leaveSelectedFile(view: EditorView): void {
  const { selection, schema } = view.state;
  if (!(selection instanceof NodeSelection) || selection.node.isInline) return;
  // Copying a file selects the container around it.
  const isContainer = selection.node.type === schema.nodes.blockContainer;
  startLineAt(view, isContainer ? selection.to : selection.$to.after());
}

/** The key of every letter while an input method composes a word. */
const COMPOSED = 'Process';

export function writeBelowFile(view: EditorView, { key, ctrlKey, metaKey }: KeyboardEvent): false {
  if ((key.length === 1 || key === COMPOSED) && !ctrlKey && !metaKey) leaveSelectedFile(view);
  return false;
}
