// The main heading of a page. Pages that show none get a hidden one from the shell, for screen readers.
import { type ComponentProps, useLayoutEffect } from 'react';
import { useHeadingCount } from './heading-count.ts';

export function PageHeading({ children, ...rest }: ComponentProps<'h1'>) {
  useLayoutEffect(() => {
    useHeadingCount.setState((count) => count + 1, true);
    return () => useHeadingCount.setState((count) => count - 1, true);
  }, []);
  return <h1 {...rest}>{children}</h1>;
}
