// The autosave of a text field. While the user types, the field holds the text and nothing is rendered. After a pause
// the text is saved, merged with what other users have written meanwhile, and the caret keeps its place.

import { mergeTexts, type TextMergeRules } from '@corvantile/state/blocks/merge-texts.ts';
import { movedCaret, spliceBetween } from '@corvantile/state/blocks/text-changes.ts';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { editedBlockId } from '@/lib/blocks/block-element.ts';
import { offerCopyIfRemoved } from '@/lib/blocks/offer-copy.ts';
import { addPendingSave, removePendingSave } from '@/lib/blocks/pending-saves.ts';
import { keepLeftoverText } from '@/lib/drafts/leftover-texts.ts';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';

/** What a typed text is merged by if another user has changed the text meanwhile. */
export interface TextMergeBase extends TextMergeRules {
  /** The text before the change. */
  former: string;
}

export interface TypedText extends Pick<TextMergeRules, 'isExact'> {
  value: string;
  /** Called after a pause in typing, and when the field loses the focus. */
  onChange: (text: string, mergeBase: TextMergeBase) => void;
  debounceMs?: number | undefined;
  /** For a field that may be removed while its block stays, such as the cell of a table. */
  isRemoved?: (() => boolean) | undefined;
}

/** Reads and writes the text of an element. */
export interface TextAccess<Field extends HTMLElement> {
  read(field: Field): string;
  /** Keeps the caret at the same place in the text. */
  show(field: Field, text: string): void;
}

interface Typing {
  /** The text that was last given as value or reported by `onChange`. */
  known: string;
  /** The text in the field at that time. It differs from `known` only during a composition. */
  shown: string;
  /** What the field made of `shown`: some have blanks for line ends, or other line ends. */
  held: string;
  /** The value at that time. A different value means that another user has changed the text. */
  given: string;
  /** Where the user's last change ends in `shown`. */
  writtenTo?: number;
  /** Runs while typed text waits to be saved. */
  timer?: ReturnType<typeof setTimeout> | undefined;
  isComposing: boolean;
  /** Whether the user has typed since the field got the focus. */
  hasTyped: boolean;
}

/** The text that was shown, with what the user has changed in the field. */
function typedText({ shown, held }: Pick<Typing, 'shown' | 'held'>, typed: string): string {
  if (typed === held) return shown;
  if (held.length !== shown.length) return typed;
  const { start, end, text } = spliceBetween(held, typed);
  return shown.slice(0, start) + text + shown.slice(end);
}

const PAUSE_MS = 300;

export interface TypedTextHandlers {
  /** Saves typed text without waiting for a pause. */
  commit: () => void;
  /** For the element. Call `onInput` after every change of its text. */
  handlers: {
    onInput: () => void;
    onBlur: () => void;
    onCompositionStart: () => void;
    onCompositionEnd: () => void;
  };
}

/** `textAccess` must be the same object on every render. */
export function useTypedText<Field extends HTMLElement>(
  field: RefObject<Field | null>,
  textAccess: TextAccess<Field>,
  text: TypedText,
): TypedTextHandlers {
  const latest = useRef(text);
  latest.current = text;
  const { value } = text;

  const [typing] = useState(() => {
    const state: Typing = {
      known: value,
      shown: value,
      held: value,
      given: value,
      isComposing: false,
      hasTyped: false,
    };
    const commit = () => {
      clearTimeout(state.timer);
      state.timer = undefined;
      removePendingSave(commit);
      if (!field.current) return;
      const { value: given, onChange, isExact } = latest.current;
      const theirs = given === state.given ? state.known : given;
      const typed = typedText(state, textAccess.read(field.current));
      const before = state.shown;
      const own = spliceBetween(before, typed);
      // When the user continues a word, text that another user has inserted at its end goes behind it, so the word
      // isn't split.
      const rules = { goesOn: own.start === state.writtenTo, isExact };
      const merged = mergeTexts(before, typed, theirs, rules);
      state.known = merged;
      state.given = given;
      // Changing the field's text would abort the composition, so changes of other users are shown after it.
      state.shown = state.isComposing ? typed : merged;
      if (typed !== before) state.writtenTo = movedCaret(own.start + own.text.length, typed, state.shown);
      if (state.shown !== typed) textAccess.show(field.current, merged);
      state.held = textAccess.read(field.current);
      if (merged !== theirs) onChange(merged, { former: theirs, ...rules });
    };
    const onInput = () => {
      state.hasTyped = true;
      clearTimeout(state.timer);
      state.timer = setTimeout(commit, latest.current.debounceMs ?? PAUSE_MS);
      addPendingSave(commit);
    };
    const handlers = {
      onInput,
      onBlur: () => {
        commit();
        state.hasTyped = false;
      },
      onCompositionStart: () => {
        state.isComposing = true;
      },
      onCompositionEnd: () => {
        state.isComposing = false;
        onInput();
      },
    };
    return { state, commit, handlers };
  });

  useLayoutEffect(() => {
    const { state } = typing;
    if (state.timer !== undefined || state.isComposing) return;
    if (state.writtenTo !== undefined) state.writtenTo = movedCaret(state.writtenTo, state.shown, value);
    state.known = value;
    state.shown = value;
    state.given = value;
    if (!field.current) return;
    textAccess.show(field.current, value);
    state.held = textAccess.read(field.current);
  }, [value, typing, field, textAccess]);

  // Saves the last words before the field unmounts.
  useLayoutEffect(
    () => () => {
      if (typing.state.timer !== undefined) typing.commit();
      if (!typing.state.hasTyped || !field.current) return;
      const typed = typedText(typing.state, textAccess.read(field.current));
      if (latest.current.isRemoved?.()) keepLeftoverText(storeText('leftoverTexts.cellDeleted'), typed);
      else offerCopyIfRemoved(editedBlockId(field.current), typed);
    },
    [typing, field, textAccess],
  );

  return typing;
}
