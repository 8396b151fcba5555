// The name of a page, for people who go from heading to heading as well: the frame names only pages that show none.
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

/** Told by the headings themselves. A style that searches the page for one would do so after every key and every message. */
export function useHasPageHeading(): boolean {
  return useHeadingCount((count) => count > 0);
}
