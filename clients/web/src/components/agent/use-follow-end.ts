// Keeps the newest entries of a conversation in view. It follows what is new, not what grows: whoever reads a long answer
// while it is written keeps the line.
import type { ReactVirtualizer } from '@tanstack/react-virtual';
import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';

export interface FollowEndOptions {
  rows: ReactVirtualizer<HTMLElement, Element>;
  area: RefObject<HTMLElement | null>;
  /** Another one whenever something may have grown. */
  content: unknown;
  /** Another one whenever something was added. */
  added: string;
}

/** Gives what the area calls when it scrolls. */
export function useFollowEnd({ rows, area, content, added }: FollowEndOptions): () => void {
  const shown = useRef<string>(undefined);
  useLayoutEffect(() => {
    if (shown.current === added) return;
    // A long way is a jump: nobody wants to see thousands of entries fly by.
    const isNear = shown.current !== undefined && rows.getDistanceFromEnd() < window.innerHeight;
    rows.scrollToEnd({ behavior: isNear ? 'smooth' : 'auto' });
    shown.current = added;
  }, [rows, added]);

  // The end stays in view when the pane gets smaller or a question takes room from it.
  const fromEnd = useRef(0);
  const noteDistance = useCallback(() => {
    fromEnd.current = rows.getTotalSize() - area.current!.scrollTop - (rows.scrollRect?.height ?? 0);
  }, [rows, area]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has grown may have left the end behind
  useLayoutEffect(noteDistance, [content]);
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => {
      if (fromEnd.current <= 1) rows.scrollToEnd();
    });
    observer.observe(area.current!);
    return () => observer.disconnect();
  }, [rows, area]);

  return noteDistance;
}
