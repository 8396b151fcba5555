// A source editor, controlled through `value`.
import { Compartment, EditorState, type Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { useEffect, useRef } from 'react';

export interface CodeEditorProps {
  value: string;
  onChange: (text: string) => void;
  /** May change while the editor is open, without losing text, cursor or history. */
  extensions?: readonly Extension[];
  className?: string;
}

/**
 * A constant default, since the effect that reconfigures the editor runs whenever this array's
 * identity changes.
 */
const NONE: readonly Extension[] = [];

export function CodeEditor({ value, onChange, extensions = NONE, className }: CodeEditorProps) {
  const container = useRef<HTMLDivElement>(null);
  const editor = useRef<{ view: EditorView; slot: Compartment }>(null);
  // The listener is created once, at mount. It reads the callback through this ref, so it calls
  // the one from the latest render and not the first.
  const latest = useRef({ value, onChange, extensions });
  latest.current = { value, onChange, extensions };
  /** The last text that the editor has reported. An older `value` must not overwrite what was typed since. */
  const reported = useRef(value);

  // Runs once per mount, since a new view would lose cursor and history. Later props reach the
  // view through the two effects below, which must stay after this one because they need
  // `editor.current`.
  useEffect(() => {
    const slot = new Compartment();
    const listener = EditorView.updateListener.of((update) => {
      if (!update.docChanged) return;
      reported.current = update.state.doc.toString();
      latest.current.onChange(reported.current);
    });
    const view = new EditorView({
      parent: container.current!,
      state: EditorState.create({
        doc: latest.current.value,
        extensions: [listener, slot.of([...latest.current.extensions])],
      }),
    });
    editor.current = { view, slot };
    return () => {
      editor.current = null;
      view.destroy();
    };
  }, []);

  useEffect(() => {
    const view = editor.current?.view;
    // A value equal to the last report is only the caller echoing what was typed.
    if (!view || value === reported.current) return;
    reported.current = value;
    if (value === view.state.doc.toString()) return;
    // Replaces the whole document. The listener sees this change too, so `onChange` is called with
    // the text that came from the caller.
    view.dispatch({ changes: { from: 0, to: view.state.doc.length, insert: value } });
  }, [value]);

  useEffect(() => {
    editor.current?.view.dispatch({ effects: editor.current.slot.reconfigure([...extensions]) });
  }, [extensions]);

  return <div ref={container} className={className} />;
}
