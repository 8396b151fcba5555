// The rich-text editor of tickets and pages. Screens use `LazyBlockEditor`, which loads this file and its libraries on demand.

import { BlockNoteEditor, type PartialBlock } from '@blocknote/core';
import { SuggestionMenu } from '@blocknote/core/extensions';
import { BlockNoteView } from '@blocknote/mantine';
import { MantineProvider } from '@mantine/core';
import { type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import '@blocknote/mantine/style.css';
import './block-editor.css';
import { useEscape } from '@/components/ui/use-escape.ts';
import type { Locale } from '@/lib/i18n/locales.ts';
import { useLocale } from '@/lib/i18n/translations.tsx';
import { openOutside, outsideAddress } from '@/lib/window/outside-address.ts';
import { useTheme } from '@/theme/theme-provider.tsx';
import { withBlockLookup } from './block-lookup.ts';
import { menuSettings, withTypingAfterMenus } from './block-menus.ts';
import { clipboardProps, pasteHandler } from './clipboard.ts';
import { documentText, parseInitialContent } from './document-text.ts';
import { mergeDocumentTexts, setForeignTextReader } from './document-versions.ts';
import { editorWords } from './editor-words.ts';
import { fileToLoad, openForeignFile } from './foreign-files.ts';
import { leaveByKey, writeBelowByClick } from './line-below.ts';
import { addRowForNextCell, keepTextOfNextCell } from './next-cell.ts';
import { documentOf, readableBlocks } from './readable-blocks.ts';
import { replaceDocument } from './replace-document.ts';
import { withSelectAll } from './select-all.ts';
import { writeBelowFile } from './selected-file.ts';
import { partsOfLongTexts } from './text-parts.ts';
import { TypedMenus } from './typed-menus.tsx';
import { uploadForBlock } from './upload-for-block.ts';

export interface BlockEditorProps {
  /**
   * The document as JSON. A new value replaces the document in the editor. Passing back the text of the last `onChange`
   * changes nothing and doesn't move the caret. The value must never be older than what the user has typed: `useAutosave`
   * ensures that. Text that is no JSON document, such as Markdown, is converted.
   */
  initialContent?: string;
  /** Called with the whole document as JSON after each change of the user. Changes of the value don't call it. */
  onChange?: (text: string) => void;
  editable?: boolean;
  /** The accessible name. */
  label?: string;
  className?: string;
}

const handleKeyDown = (...key: Parameters<typeof writeBelowFile>) =>
  writeBelowFile(...key) || leaveByKey(...key) || addRowForNextCell(...key) || keepTextOfNextCell(...key);

function createEditor(text: string | undefined, label: string | undefined, locale: Locale): BlockNoteEditor {
  const create = (initialContent: PartialBlock[] | undefined) => {
    const editor: BlockNoteEditor = BlockNoteEditor.create({
      initialContent: initialContent?.length ? initialContent : undefined,
      dictionary: editorWords[locale],
      uploadFile: (file: File, blockId) => uploadForBlock(editor, file, blockId),
      resolveFileUrl: fileToLoad,
      pasteHandler,
      _tiptapOptions: {
        editorProps: {
          ...clipboardProps,
          decorations: partsOfLongTexts,
          handleKeyDown,
          handleClick: writeBelowByClick,
        },
        enablePasteRules: ['link'],
      },
      domAttributes: { editor: { role: 'textbox', 'aria-multiline': 'true', 'aria-label': label ?? '' } },
      links: {
        isValidLink: (href) => outsideAddress(href) !== undefined,
        // It would open the link when the button is released, before the browser's own click: `openLink` does it.
        onClick: () => true,
      },
    });
    return withTypingAfterMenus(withSelectAll(withBlockLookup(editor)));
  };
  const blocks = parseInitialContent(text);
  try {
    if (blocks) return create(blocks);
  } catch (error) {
    console.warn('[BlockEditor] parts of the document are shown as plain text:', error);
  }
  return create(readableBlocks(BlockNoteEditor.create(), text));
}

setForeignTextReader(documentOf);

/** A click with the left or the middle button. The window itself must not follow the link. */
function openLink(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest('a');
  if (!link || event.button > 1) return;
  event.preventDefault();
  openOutside(link.getAttribute('href'));
}

/** A click on a check box would move the caret to the start of its line. */
function keepCaret(event: MouseEvent): void {
  if (event.target instanceof Element && event.target.matches('[type=checkbox]')) event.preventDefault();
}

/**
 * Whether the "/" menu or that of the emojis is on the screen. The editor's own `shown` is true from the ":" in "Note: …" until
 * the caret leaves the line.
 */
const isMenuOpen = (editor: BlockNoteEditor): boolean =>
  editor.getExtension(SuggestionMenu)?.shown() === true &&
  editor.portalElement.querySelector('.bn-suggestion-menu, .bn-grid-suggestion-menu') !== null;

/** The toolbar of selected text, and the menus of blocks, tables and the toolbar. */
const CLOSED_BY_ESCAPE = '.bn-formatting-toolbar, [data-mantine-escape-popover]';

/**
 * Replacing the document would end a composition (of Chinese or Japanese, for example). With an open menu, the editor would no
 * longer know where its text begins, and delete words of other users with it.
 */
const isInterruptible = (editor: BlockNoteEditor): boolean =>
  !editor.prosemirrorView?.composing && !isMenuOpen(editor);

/** The editor ends a composition slightly later than the event. */
const COMPOSITION_END_DELAY_MS = 50;

function BlockEditor({ initialContent, onChange, editable = true, label, className }: BlockEditorProps) {
  const { isDark } = useTheme();
  const locale = useLocale();
  const [editor] = useState(() => createEditor(initialContent, label, locale));
  /** The last text that was passed in or reported by `onChange`. */
  const known = useRef(initialContent);
  const shown = useRef<string>(undefined);
  shown.current ??= documentText(editor.document);
  /**
   * Other users' changes that are shown later, see `isInterruptible`. Until then they are merged into every reported text.
   */
  const deferred = useRef<{ base: string; theirs: string }>(undefined);
  const withDeferred = (text: string) =>
    deferred.current ? mergeDocumentTexts(deferred.current.base, text, deferred.current.theirs) : text;

  const [show] = useState(() => (text: string) => {
    const blocks = readableBlocks(editor, text);
    if (!blocks?.length) return;
    known.current = text;
    // Ignores the change events of the replacement.
    shown.current = undefined;
    // One that is not on the screen could still open, and delete what has arrived.
    editor.getExtension(SuggestionMenu)?.closeMenu();
    replaceDocument(editor, blocks);
    shown.current = documentText(editor.document);
  });

  const knownWhenRendered = known.current;
  // Before the user can press another key: the text of that would lack what has just arrived.
  useLayoutEffect(() => {
    if (!initialContent || initialContent === known.current) return;
    // The user has typed since the render: the next value has both texts.
    if (known.current !== knownWhenRendered) return;
    if (!isInterruptible(editor)) {
      deferred.current = { base: documentText(editor.document), theirs: initialContent };
      return;
    }
    deferred.current = undefined;
    show(initialContent);
  }, [editor, initialContent, knownWhenRendered, show]);

  const showDeferred = () => {
    if (!deferred.current || !isInterruptible(editor)) return;
    const text = withDeferred(documentText(editor.document));
    deferred.current = undefined;
    show(text);
  };

  const showLater = useRef(showDeferred);
  showLater.current = showDeferred;
  useEffect(() => {
    // The menu removes what was typed in it right after it has closed.
    const subscription = editor
      .getExtension(SuggestionMenu)
      ?.store.subscribe(() => setTimeout(() => showLater.current()));
    return () => subscription?.();
  }, [editor]);

  useEscape((event) => {
    if (isMenuOpen(editor)) {
      editor.getExtension(SuggestionMenu)?.closeMenu();
      return true;
    }
    // They close themselves; a dialog around the editor stays open.
    if (editor.portalElement.querySelector(CLOSED_BY_ESCAPE)) event.preventDefault();
    return false;
  });

  const report = () => {
    // Some change events are not changes of the user: the editor also adds ids to blocks, and an empty last line.
    if (shown.current === undefined) return;
    const text = documentText(editor.document);
    if (text === shown.current) return;
    shown.current = text;
    known.current = withDeferred(text);
    onChange?.(known.current);
  };

  return (
    <MantineProvider {...menuSettings}>
      <BlockNoteView
        editor={editor}
        editable={editable}
        theme={isDark ? 'dark' : 'light'}
        onChange={report}
        onClick={(event) => {
          openForeignFile(event);
          openLink(event);
        }}
        onMouseDownCapture={keepCaret}
        onAuxClick={openLink}
        onCompositionEnd={() => setTimeout(showDeferred, COMPOSITION_END_DELAY_MS)}
        className={className}
        slashMenu={false}
        emojiPicker={false}
      >
        <TypedMenus editor={editor} />
      </BlockNoteView>
    </MantineProvider>
  );
}

export { BlockEditor, BlockEditor as default };

export interface BlockViewerProps {
  content: string;
  className?: string;
}

/** Shows a document read-only. */
export function BlockViewer({ content, className }: BlockViewerProps) {
  return <BlockEditor initialContent={content} editable={false} className={className} />;
}
