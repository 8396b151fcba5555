// A plain-text field for titles and paragraphs. It is cheap enough for pages with thousands of them, and typing in one
// lays out only its own lines.

import { movedSelection } from '@corvantile/state/blocks/text-changes.ts';
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { type TextBox, textBoxes } from '@/lib/text-layout/text-boxes.ts';
import {
  BLOCK_FIELD,
  leaveByArrow,
  neighbourField,
  placeCaretAtEnd,
  readSelection,
  selectIn,
  selectionIn,
  type TextSelection,
} from './block-fields.ts';
import { fixHeightWhileTyping, releaseHeight } from './fixed-height.ts';
import { useIsolatedTyping } from './isolated-typing.ts';
import { isNearestPlace } from './use-auto-focus.ts';
import { type TextAccess, type TypedText, useTypedText } from './use-typed-text.ts';

export interface EditableTextProps extends TypedText {
  placeholder?: string | undefined;
  /** For assistive technology; defaults to the placeholder. */
  label?: string;
  className?: string;
  /** Enter without Shift. Without this handler, Enter begins a new line. */
  onEnter?: () => void;
  /**
   * Removes the block and returns true, which moves the caret to the end of the previous field; false when the block
   * stays.
   */
  onBackspaceEmpty?: () => boolean;
  onSlashOnEmpty?: () => void;
  /** Takes the focus when it turns true. */
  autoFocus?: boolean;
  /** Selects the whole text with the focus, so that typing replaces it. */
  selectsAll?: boolean;
}

const markEmpty = (field: HTMLElement, text: string) => void field.toggleAttribute('data-empty', text === '');

const piecesOf = (box: TextBox) =>
  box.flatMap((piece, index) => (index > 0 ? [document.createElement('wbr'), piece] : [piece]));

function boxOf(box: TextBox): HTMLElement {
  const element = document.createElement('span');
  element.className = 'inline-block';
  element.append(...piecesOf(box));
  return element;
}

/** The browser gives a trailing line break no height, so the element holds one more than the text. */
const textAccess: TextAccess<HTMLDivElement> = {
  read(field) {
    const text = field.textContent ?? '';
    return text.endsWith('\n') ? text.slice(0, -1) : text;
  },
  show(field, text) {
    markEmpty(field, text);
    const before = textAccess.read(field);
    if (before === text) return;
    const selection = selectionIn(field);
    releaseHeight(field);
    const boxes = textBoxes(text.endsWith('\n') ? `${text}\n` : text);
    field.replaceChildren(...(boxes.length > 1 ? boxes.map(boxOf) : piecesOf(boxes[0]!)));
    if (!selection) return;
    const [start, end] = movedSelection(selection.start, selection.end, before, text);
    selectIn(field, { start, end });
  },
};

export function EditableText({
  value,
  onChange,
  debounceMs,
  isExact,
  isRemoved,
  placeholder,
  label = placeholder,
  className,
  onEnter,
  onBackspaceEmpty,
  onSlashOnEmpty,
  autoFocus = false,
  selectsAll = false,
}: EditableTextProps) {
  const field = useRef<HTMLDivElement>(null);
  const { commit, handlers } = useTypedText(field, textAccess, {
    value,
    onChange,
    debounceMs,
    isExact,
    isRemoved,
  });
  const { onInput, onBlur, ...composing } = handlers;

  const [handleInput] = useState(() => (event: InputEvent) => {
    const element = event.target as HTMLDivElement;
    fixHeightWhileTyping(element, event.inputType);
    markEmpty(element, textAccess.read(element));
    onInput();
  });
  useIsolatedTyping(field, handleInput);

  /** The selection when the field lost the focus: a menu or dialog that closes returns the focus, but not the caret. */
  const left = useRef<TextSelection>(undefined);

  useLayoutEffect(() => {
    if (!autoFocus || !field.current || !isNearestPlace(field.current)) return;
    field.current.focus();
    if (selectsAll) selectIn(field.current, { start: 0, end: Number.POSITIVE_INFINITY });
    else placeCaretAtEnd(field.current);
  }, [autoFocus, selectsAll]);

  const followKeys = (event: KeyboardEvent<HTMLDivElement>) => {
    if (event.nativeEvent.isComposing) return;
    const element = event.currentTarget;
    const isEmpty = textAccess.read(element) === '';
    if (event.key === 'Enter' && !event.shiftKey && onEnter) {
      event.preventDefault();
      commit();
      onEnter();
    } else if (event.key === 'Backspace' && isEmpty && onBackspaceEmpty) {
      event.preventDefault();
      const before = neighbourField(element, -1);
      if (!onBackspaceEmpty()) return;
      before?.focus();
      if (before) placeCaretAtEnd(before);
    } else if (event.key === '/' && isEmpty && onSlashOnEmpty) {
      event.preventDefault();
      onSlashOnEmpty();
    } else {
      leaveByArrow(event);
    }
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a text area that grows with its text needs a layout at every key
    <div
      {...composing}
      {...{ [BLOCK_FIELD]: '' }}
      ref={field}
      role="textbox"
      tabIndex={0}
      aria-multiline="true"
      aria-label={label}
      data-placeholder={placeholder}
      contentEditable="plaintext-only"
      suppressContentEditableWarning
      onBlur={({ currentTarget }) => {
        left.current = readSelection(currentTarget);
        onBlur();
      }}
      onFocus={({ currentTarget }) => left.current && selectIn(currentTarget, left.current)}
      onKeyDown={followKeys}
      className={cn(
        'min-h-[1lh] whitespace-pre-wrap break-words outline-none',
        'data-empty:before:pointer-events-none data-empty:before:float-left data-empty:before:h-0 data-empty:before:text-muted-foreground data-empty:before:content-[attr(data-placeholder)]',
        className,
      )}
    />
  );
}
