// Loads a column's next page when the user scrolls near its end.
import { type RefObject, useEffect, useRef } from 'react';

const NEAR = '100px';
const PAUSE_AFTER_FAILURE_MS = 5000;

export interface ColumnInfiniteScroll {
  hasMore: boolean;
  loading: boolean;
  /** The last page could not be loaded. The next attempt waits until the user scrolls, or a few seconds. */
  failed?: boolean;
  onLoadMore: () => void;
}

/** `root` is the scrolling element. The returned ref is for an element after the last card. */
export function useColumnInfiniteScroll(
  { hasMore, loading, failed = false, onLoadMore }: ColumnInfiniteScroll,
  root: RefObject<HTMLElement | null>,
): RefObject<HTMLDivElement | null> {
  const sentinel = useRef<HTMLDivElement>(null);
  const loadMore = useRef(onLoadMore);
  loadMore.current = onLoadMore;
  useEffect(() => {
    if (!hasMore || loading || !sentinel.current) return;
    const box = root.current;
    const watcher = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && loadMore.current(),
      { root: box, rootMargin: NEAR },
    );
    const watch = () => sentinel.current && watcher.observe(sentinel.current);
    if (!failed) {
      watch();
      return () => watcher.disconnect();
    }
    const timer = setTimeout(watch, PAUSE_AFTER_FAILURE_MS);
    box?.addEventListener('scroll', watch, { once: true });
    return () => {
      clearTimeout(timer);
      box?.removeEventListener('scroll', watch);
      watcher.disconnect();
    };
  }, [hasMore, loading, failed, root]);
  return sentinel;
}
