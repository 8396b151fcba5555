// The list of names that opens after "@" while a message is written.
import { type KeyboardEvent, type RefObject, useRef, useState } from 'react';
import { typeText } from '@/components/ui/type-text.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { getMentionQuery, type MentionQuery } from './mention-text.ts';
import { type MentionCandidate, matchingCandidates } from './use-mention-candidates.ts';

export interface MentionAutocompleteOptions {
  candidates: readonly MentionCandidate[];
  field: RefObject<HTMLTextAreaElement | null>;
  /** Somebody was chosen; the name stands in the text. */
  onPick?: (mentionText: string, mention: MentionRef) => void;
}

export function useMentionAutocomplete({ candidates, field, onPick }: MentionAutocompleteOptions) {
  const [asked, setAsked] = useState<MentionQuery>();
  const [wantedIndex, setWantedIndex] = useState(0);
  const picking = useRef(false);
  const filtered = asked ? matchingCandidates(candidates, asked.query) : [];
  const activeIndex = Math.min(wantedIndex, Math.max(filtered.length - 1, 0));

  const pick = (candidate: MentionCandidate) => {
    const text = field.current;
    if (!asked || !text) return;
    const end = asked.startIndex + 1 + asked.query.length;
    // What is typed here is no query of its own.
    picking.current = true;
    typeText(text, `@${candidate.mentionText} `, asked.startIndex, end);
    picking.current = false;
    setAsked(undefined);
    onPick?.(candidate.mentionText, { entity_type: candidate.type, entity_key: candidate.key });
  };

  return {
    filtered,
    activeIndex,
    pick,
    close: () => setAsked(undefined),
    /** After each change of the text. */
    followText(text: string, cursor: number) {
      if (picking.current) return;
      setAsked(getMentionQuery(text, cursor));
      setWantedIndex(0);
    },
    /** Begins a mention at the cursor. */
    trigger() {
      const text = field.current;
      if (!text) return;
      const isInsideWord = /\S$/.test(text.value.slice(0, text.selectionStart));
      typeText(text, isInsideWord ? ' @' : '@');
    },
    /** Whether the key was meant for the list. */
    followKey(event: KeyboardEvent): boolean {
      const active = filtered[activeIndex];
      if (!active) return false;
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) setWantedIndex((activeIndex + step + filtered.length) % filtered.length);
      else if (event.key === 'Enter' || event.key === 'Tab') pick(active);
      else if (event.key === 'Escape') setAsked(undefined);
      else return false;
      event.preventDefault();
      event.stopPropagation();
      return true;
    },
  };
}
