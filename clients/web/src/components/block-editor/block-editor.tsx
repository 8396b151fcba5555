// The rich-text editor of tickets and pages. Screens show it through `LazyBlockEditor`, which loads this file and the
// libraries behind it when it is first needed.

import { BlockNoteEditor, type PartialBlock } from '@blocknote/core';
import { SuggestionMenu } from '@blocknote/core/extensions';
import { BlockNoteView } from '@blocknote/mantine';
import { isDeepMarkdown } from '@corvantile/host-contract/deep-markdown.ts';
import { useEffect, useRef, useState } from 'react';
import '@blocknote/mantine/style.css';
import './block-editor.css';
import { useEscape } from '@/components/ui/use-escape.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import type { Locale } from '@/lib/i18n/locales.ts';
import { useLocale } from '@/lib/i18n/translations.tsx';
import { openOutside, outsideAddress } from '@/lib/window/outside-address.ts';
import { useTheme } from '@/theme/theme-provider.tsx';
import { documentText, parseInitialContent } from './document-text.ts';
import { mergeDocumentTexts, setForeignTextReader } from './document-versions.ts';
import { editorWords } from './editor-words.ts';
import { fileToLoad, openForeignFile } from './foreign-files.ts';
import { readableBlocks } from './readable-blocks.ts';
import { replaceDocument } from './replace-document.ts';

export interface BlockEditorProps {
  /**
   * The document as JSON text. A later text replaces what is shown, unless it says the same, so the text that
   * `onChange` gave may come back at any time and moves no caret. What is older than the person's typing must not
   * come: `useAutosave` sees to that. Text that is no document (Markdown, say) is shown as it reads.
   */
  initialContent?: string;
  /** Gets the whole document as JSON text after each change that a person made, and only then. */
  onChange?: (text: string) => void;
  editable?: boolean;
  /** What the text is, for assistive technology. */
  label?: string;
  className?: string;
}

function createEditor(text: string | undefined, label: string | undefined, locale: Locale): BlockNoteEditor {
  const create = (initialContent: PartialBlock[] | undefined) =>
    BlockNoteEditor.create({
      initialContent: initialContent?.length ? initialContent : undefined,
      dictionary: editorWords[locale],
      uploadFile: (file: File) => uploadImage(file, 'application/octet-stream'),
      resolveFileUrl: fileToLoad,
      pasteHandler({ event, editor, defaultPasteHandler }) {
        const text = event.clipboardData?.getData('text/plain') ?? '';
        return isDeepMarkdown(text) ? editor.pasteText(text) : defaultPasteHandler();
      },
      domAttributes: { editor: { role: 'textbox', 'aria-multiline': 'true', 'aria-label': label ?? '' } },
      links: {
        isValidLink: (href) => outsideAddress(href) !== undefined,
        onClick: (event) => {
          const link = event.target instanceof Element && event.target.closest('a');
          return link ? openOutside(link.href) : false;
        },
      },
    });
  const blocks = parseInitialContent(text);
  try {
    if (blocks) return create(blocks);
  } catch (error) {
    console.warn('[BlockEditor] parts of the document are shown as plain text:', error);
  }
  return create(readableBlocks(BlockNoteEditor.create(), text));
}

setForeignTextReader((text) => readableBlocks(BlockNoteEditor.create(), text) ?? []);

/** The editor notices the end of a composition a moment after the page does. */
const COMPOSITION_ENDS_MS = 50;

export function BlockEditor({
  initialContent,
  onChange,
  editable = true,
  label,
  className,
}: BlockEditorProps) {
  const { isDark } = useTheme();
  const locale = useLocale();
  const [editor] = useState(() => createEditor(initialContent, label, locale));
  /** What the owner knows: the text it gave last, or the one it was given. */
  const known = useRef(initialContent);
  const shown = useRef<string>(undefined);
  shown.current ??= documentText(editor.document);
  /** Another text would end a composition: what others write meanwhile shows after it, and is in all that is reported. */
  const unseen = useRef<{ base: string; theirs: string }>(undefined);
  const withUnseen = (text: string) =>
    unseen.current ? mergeDocumentTexts(unseen.current.base, text, unseen.current.theirs) : text;

  const [show] = useState(() => (text: string) => {
    const blocks = readableBlocks(editor, text);
    if (!blocks?.length) return;
    known.current = text;
    // Whatever the editor reports from now on until the next change is this document.
    shown.current = undefined;
    replaceDocument(editor, blocks);
    shown.current = documentText(editor.document);
  });

  const knownWhenDrawn = known.current;
  useEffect(() => {
    if (!initialContent || initialContent === known.current) return;
    // A key came between: the text comes again, together with what was typed.
    if (known.current !== knownWhenDrawn) return;
    if (editor.prosemirrorView?.composing) {
      unseen.current = { base: documentText(editor.document), theirs: initialContent };
      return;
    }
    unseen.current = undefined;
    show(initialContent);
  }, [editor, initialContent, knownWhenDrawn, show]);

  const showUnseen = () => {
    if (!unseen.current || editor.prosemirrorView?.composing) return;
    const text = withUnseen(documentText(editor.document));
    unseen.current = undefined;
    show(text);
  };

  useEscape(() => {
    const menu = editor.getExtension(SuggestionMenu);
    if (!menu?.shown()) return false;
    menu.closeMenu();
    return true;
  });

  const report = () => {
    // Not every report is a change: the editor also gives blocks their ids and its last empty line.
    if (shown.current === undefined) return;
    const text = documentText(editor.document);
    if (text === shown.current) return;
    shown.current = text;
    known.current = withUnseen(text);
    onChange?.(known.current);
  };

  return (
    <BlockNoteView
      editor={editor}
      editable={editable}
      theme={isDark ? 'dark' : 'light'}
      onChange={report}
      onClick={openForeignFile}
      onCompositionEnd={() => setTimeout(showUnseen, COMPOSITION_ENDS_MS)}
      className={className}
    />
  );
}

export default BlockEditor;

export interface BlockViewerProps {
  content: string;
  className?: string;
}

/** The same document to read. */
export function BlockViewer({ content, className }: BlockViewerProps) {
  return <BlockEditor initialContent={content} editable={false} className={className} />;
}
