// A field owns its text while somebody types: a pause saves it, and what others write meanwhile comes in then, around
// the caret. Typing itself draws nothing and waits for nothing.

import { mergeTexts, movedCaret, spliceBetween } from '@corvantile/state/blocks/merge-texts.ts';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { blockAround } from '@/lib/blocks/block-element.ts';
import { offerCopyIfRemoved } from '@/lib/blocks/offer-copy.ts';
import { addPendingSave, removePendingSave } from '@/lib/blocks/pending-saves.ts';

/** What a typed text is merged by, should others have written into it meanwhile. */
export interface TextMergeBase {
  /** The text that it replaces. */
  former: string;
  /** It was typed where the last one ended. */
  goesOn: boolean;
}

export interface TypedText {
  value: string;
  /** Hears of the text after a pause in typing, and at once when the field is left. */
  onChange: (text: string, mergeBase: TextMergeBase) => void;
  debounceMs?: number | undefined;
}

/** How the text stands in an element. */
export interface TextOnScreen<Field extends HTMLElement> {
  read(field: Field): string;
  /** Keeps the caret where it was in the text. */
  show(field: Field, text: string): void;
}

interface Typing {
  /** The text that both sides know: given or reported last. */
  known: string;
  /** What stood on the screen at that time; another text only while something is being composed. */
  shown: string;
  /** The value at that time: as long as it stays, nobody else has written. */
  given: string;
  /** Where what was typed here last ends in the shown text. */
  writtenTo?: number;
  /** Runs while typed text waits for a pause. */
  timer?: ReturnType<typeof setTimeout> | undefined;
  isComposing: boolean;
  /** Since the field got the focus. */
  hasTyped: boolean;
}

const PAUSE_MS = 300;

export interface TypedTextHandlers {
  /** Saves what was typed now. */
  commit: () => void;
  /** For the element; `onInput` is to be called after every change of its text. */
  handlers: {
    onInput: () => void;
    onBlur: () => void;
    onCompositionStart: () => void;
    onCompositionEnd: () => void;
  };
}

/** `screen` is always the same object. */
export function useTypedText<Field extends HTMLElement>(
  field: RefObject<Field | null>,
  screen: TextOnScreen<Field>,
  text: TypedText,
): TypedTextHandlers {
  const latest = useRef(text);
  latest.current = text;
  const { value } = text;

  const [typing] = useState(() => {
    const state: Typing = {
      known: value,
      shown: value,
      given: value,
      isComposing: false,
      hasTyped: false,
    };
    const commit = () => {
      clearTimeout(state.timer);
      state.timer = undefined;
      removePendingSave(commit);
      if (!field.current) return;
      const { value: given, onChange } = latest.current;
      const theirs = given === state.given ? state.known : given;
      const typed = screen.read(field.current);
      const before = state.shown;
      const own = spliceBetween(before, typed);
      // Whoever goes on with a word keeps it in one piece: what others began at its end stands behind it.
      const goesOn = own.start === state.writtenTo;
      const merged = mergeTexts(before, typed, theirs, goesOn);
      state.known = merged;
      state.given = given;
      // Another text in the field would end a composition: what others wrote shows after it.
      state.shown = state.isComposing ? typed : merged;
      if (typed !== before) state.writtenTo = movedCaret(own.start + own.text.length, typed, state.shown);
      if (state.shown !== typed) screen.show(field.current, merged);
      if (merged !== theirs) onChange(merged, { former: theirs, goesOn });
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
    if (field.current) screen.show(field.current, value);
  }, [value, typing, field, screen]);

  // The last words before the field goes away.
  useLayoutEffect(
    () => () => {
      if (typing.state.timer !== undefined) typing.commit();
      if (!typing.state.hasTyped || !field.current) return;
      offerCopyIfRemoved(blockAround(field.current)?.id, screen.read(field.current));
    },
    [typing, field, screen],
  );

  return typing;
}
