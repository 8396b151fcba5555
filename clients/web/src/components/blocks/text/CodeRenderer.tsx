// Code with its language. The field grows with its lines, and the user can resize it.

import { movedSelection } from '@corvantile/state/blocks/text-changes.ts';
import { type KeyboardEvent, useRef } from 'react';
import { CopyButton } from '@/components/ui/CopyButton.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { BLOCK_FIELD, leaveByArrow } from '../block-fields.ts';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { useAutoFocusIfPending } from '../use-auto-focus.ts';
import { type TextAccess, useTypedText } from '../use-typed-text.ts';

/**
 * Draws a code block as a language select, a copy button and a plain textarea. Language and code
 * are both read from the block's data. A chosen language is written at once, while typed code goes
 * through useTypedText, which reads and replaces the field's text by way of textAccess. A language
 * that isn't in this list is put in front of it, so the select can still show it.
 */
const LANGUAGES = [
  'plain',
  'bash',
  'go',
  'typescript',
  'javascript',
  'python',
  'rust',
  'java',
  'c',
  'cpp',
  'sql',
  'json',
  'yaml',
  'markdown',
];

const textAccess: TextAccess<HTMLTextAreaElement> = {
  read: (area) => area.value,
  show(area, code) {
    // Equal text leaves the field and its selection untouched.
    if (area.value === code) return;
    // Assigning a different value moves the caret to the end of the text, so the old text and
    // selection are read first and the adjusted selection is set afterwards.
    const { value: before, selectionStart, selectionEnd } = area;
    area.value = code;
    area.setSelectionRange(...movedSelection(selectionStart, selectionEnd, before, code));
  },
};

export function CodeRenderer({ block }: BlockRendererProps) {
  const { write, addAfter } = useBlockEdits(block);
  const area = useRef<HTMLTextAreaElement>(null);
  const language = textField(block, 'language', 'plain');
  const code = textField(block, 'code');
  const { commit, handlers } = useTypedText(area, textAccess, {
    value: code,
    isExact: true,
    // Unlike the language, the code is written together with a merge base, which useTypedText
    // hands over.
    onChange: (typed, mergeBase) => write({ code: typed }, { text: typed, ...mergeBase }),
  });
  const followKeys = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // During composition Enter and the arrow keys belong to the input method, for example to
    // confirm a word.
    if (event.nativeEvent.isComposing) return;
    leaveByArrow(event);
    // Enter alone stays a line break in the code; only with Ctrl or Cmd does it leave the block.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    // The typed code is committed before the paragraph is inserted after it.
    commit();
    addAfter('paragraph', { text: '' }, '');
  };
  return (
    <BlockChrome block={block}>
      <div className="my-1 rounded-md border bg-muted/60">
        <div className="flex h-8 items-center justify-between border-b pr-1 pl-2">
          <select
            aria-label="Language"
            value={language}
            onChange={(event) => write({ language: event.target.value })}
            className="focus-ring h-6 rounded-sm bg-transparent text-muted-foreground text-xs hover:text-foreground"
          >
            {(LANGUAGES.includes(language) ? LANGUAGES : [language, ...LANGUAGES]).map((name) => (
              <option key={name} className="bg-popover text-popover-foreground">
                {name}
              </option>
            ))}
          </select>
          <CopyButton withText text={code} />
        </div>
        <textarea
          {...handlers}
          {...{ [BLOCK_FIELD]: '' }}
          ref={area}
          rows={2}
          wrap="off"
          spellCheck={false}
          // biome-ignore lint/a11y/noAutofocus: only a block that was just inserted
          autoFocus={useAutoFocusIfPending(block.id)}
          aria-label="Code"
          placeholder="Paste or type code…"
          onKeyDown={followKeys}
          className="field-sizing-content block max-h-[60vh] min-h-14 w-full resize-y overflow-auto bg-transparent px-3 py-2 font-mono text-xs leading-5 outline-none placeholder:text-muted-foreground"
        />
      </div>
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
