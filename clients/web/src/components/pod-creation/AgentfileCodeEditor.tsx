// The source editor of the agentfile language. It imports the editor's library, so load it on demand.
import {
  autocompletion,
  closeBrackets,
  closeBracketsKeymap,
  closeCompletion,
  completionStatus,
} from '@codemirror/autocomplete';
import { defaultKeymap, history, historyKeymap } from '@codemirror/commands';
import { linter } from '@codemirror/lint';
import { EditorView, keymap, ViewPlugin } from '@codemirror/view';
import { useMemo } from 'react';
import { type AgentfileCompletionContext, agentfileCompletion } from '@/lib/agentfile/completion.ts';
import { agentfileEditorTheme, agentfileSyntaxHighlighting } from '@/lib/agentfile/highlight.ts';
import { agentfileLinter } from '@/lib/agentfile/linter.ts';
import { agentfileLanguage } from '@/lib/agentfile/tokenizer.ts';
import { CodeEditor } from './CodeEditor.tsx';

const LINT_DELAY_MS = 500;

/** While the list of completions is open, Escape closes only that list, not the dialog around the editor. */
const keepEscape = ViewPlugin.define((view) => {
  const closeList = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !completionStatus(view.state)) return;
    event.stopPropagation();
    closeCompletion(view);
  };
  window.addEventListener('keydown', closeList, true);
  return { destroy: () => window.removeEventListener('keydown', closeList, true) };
});

export interface AgentfileCodeEditorProps {
  value: string;
  onChange: (text: string) => void;
  completionContext: AgentfileCompletionContext;
  /** Names the text for assistive technology. */
  label: string;
}

export default function AgentfileCodeEditor({
  value,
  onChange,
  completionContext,
  label,
}: AgentfileCodeEditorProps) {
  const extensions = useMemo(
    () => [
      history(),
      closeBrackets(),
      keymap.of([...closeBracketsKeymap, ...defaultKeymap, ...historyKeymap]),
      agentfileLanguage,
      agentfileSyntaxHighlighting,
      autocompletion({
        override: [agentfileCompletion(completionContext)],
        // Entries stay in the given order.
        compareCompletions: () => 0,
      }),
      linter(agentfileLinter, { delay: LINT_DELAY_MS }),
      agentfileEditorTheme,
      keepEscape,
      EditorView.contentAttributes.of({ 'aria-label': label }),
      EditorView.lineWrapping,
    ],
    [completionContext, label],
  );
  return (
    <CodeEditor
      value={value}
      onChange={onChange}
      extensions={extensions}
      className="overflow-hidden rounded-md border border-input focus-within:border-ring"
    />
  );
}
