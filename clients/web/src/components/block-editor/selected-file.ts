// A picture or another file that was just inserted is selected, and the user writes on. The editor would drop what is typed, and
// replace the file with what is pasted.

import { NodeSelection, TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/** If a block without text is selected, moves the caret to a new line below it. */
export function leaveSelectedFile({ state, dispatch }: EditorView): void {
  const { selection, schema, tr } = state;
  if (!(selection instanceof NodeSelection) || selection.node.isInline) return;
  const { blockContainer, paragraph } = schema.nodes;
  // Copying a file selects the container around it.
  const below = selection.node.type === blockContainer ? selection.to : selection.$to.after();
  tr.insert(below, blockContainer!.create(null, paragraph!.create()));
  dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(below + 1))).scrollIntoView());
}

/** The key of every letter while an input method composes a word. */
const COMPOSED = 'Process';

export function writeBelowFile(view: EditorView, { key, ctrlKey, metaKey }: KeyboardEvent): false {
  if ((key.length === 1 || key === COMPOSED) && !ctrlKey && !metaKey) leaveSelectedFile(view);
  return false;
}
