// Keeps the newest entries of a conversation in view. It scrolls for new entries, not for a growing one: the user can read
// a long answer while it is being written.
import type { ReactVirtualizer } from '@tanstack/react-virtual';
import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';

export interface FollowEndOptions {
  rows: ReactVirtualizer<HTMLElement, Element>;
  area: RefObject<HTMLElement | null>;
  /** Changes whenever an entry may have grown. */
  content: unknown;
  /** Changes whenever an entry was added. */
  added: string;
}

/** Returns the area's scroll handler. */
export function useFollowEnd({ rows, area, content, added }: FollowEndOptions): () => void {
  const shown = useRef<string>(undefined);
  useLayoutEffect(() => {
    if (shown.current === added) return;
    // Over a long distance it jumps instead of scrolling past thousands of entries.
    const isNear = shown.current !== undefined && rows.getDistanceFromEnd() < window.innerHeight;
    rows.scrollToEnd({ behavior: isNear ? 'smooth' : 'auto' });
    shown.current = added;
  }, [rows, added]);

  // The end stays in view when the pane shrinks or a question takes part of its height.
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
