// The main heading of a page. Pages that show none get a hidden one from the shell, for screen readers.
import { type ComponentProps, useLayoutEffect } from 'react';
import { create } from 'zustand';

const useHeadingCount = create(() => 0);

export function PageHeading({ children, ...rest }: ComponentProps<'h1'>) {
  useLayoutEffect(() => {
    useHeadingCount.setState((count) => count + 1, true);
    return () => useHeadingCount.setState((count) => count - 1, true);
  }, []);
  return <h1 {...rest}>{children}</h1>;
}

/** The headings report themselves: a CSS `:has()` selector would search the page after every key and every message. */
export function useHasPageHeading(): boolean {
  return useHeadingCount((count) => count > 0);
}
