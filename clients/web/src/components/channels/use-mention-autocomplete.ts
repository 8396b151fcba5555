// Autocompletion of names after "@" in an input field.
import { type KeyboardEvent, type RefObject, useRef, useState } from 'react';
import { typeText } from '@/components/ui/type-text.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { getMentionQuery, type MentionQuery } from './mention-text.ts';
import { type MentionCandidate, matchingCandidates } from './use-mention-candidates.ts';

export interface MentionAutocompleteOptions {
  candidates: readonly MentionCandidate[];
  field: RefObject<HTMLTextAreaElement | null>;
  /** Called after a candidate was inserted into the text. */
  onPick?: (mentionText: string, mention: MentionRef) => void;
}

export function useMentionAutocomplete({ candidates, field, onPick }: MentionAutocompleteOptions) {
  const [typed, setTyped] = useState<MentionQuery>();
  const [wantedIndex, setWantedIndex] = useState(0);
  const picking = useRef(false);
  const filtered = typed ? matchingCandidates(candidates, typed.query) : [];
  const activeIndex = Math.min(wantedIndex, Math.max(filtered.length - 1, 0));

  const pick = (candidate: MentionCandidate) => {
    const text = field.current;
    if (!typed || !text) return;
    const end = typed.startIndex + 1 + typed.query.length;
    // The insertion triggers a change event, which must not start a new query.
    picking.current = true;
    typeText(text, `@${candidate.mentionText} `, typed.startIndex, end);
    picking.current = false;
    setTyped(undefined);
    onPick?.(candidate.mentionText, { entity_type: candidate.type, entity_key: candidate.key });
  };

  return {
    filtered,
    activeIndex,
    pick,
    close: () => setTyped(undefined),
    /** To be called after each change of the text. */
    followText(text: string, cursor: number) {
      if (picking.current) return;
      setTyped(getMentionQuery(text, cursor));
      setWantedIndex(0);
    },
    /** Inserts "@" at the cursor, which opens the list. */
    trigger() {
      const text = field.current;
      if (!text) return;
      const isInsideWord = /\S$/.test(text.value.slice(0, text.selectionStart));
      typeText(text, isInsideWord ? ' @' : '@');
    },
    /** Returns whether the list has handled the key. */
    followKey(event: KeyboardEvent): boolean {
      const active = filtered[activeIndex];
      if (!active) return false;
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) setWantedIndex((activeIndex + step + filtered.length) % filtered.length);
      else if (event.key === 'Enter' || event.key === 'Tab') pick(active);
      else if (event.key === 'Escape') setTyped(undefined);
      else return false;
      event.preventDefault();
      event.stopPropagation();
      return true;
    },
  };
}
