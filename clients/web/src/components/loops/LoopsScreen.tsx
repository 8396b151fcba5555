// The container of the loop pages. After a deletion it shows the next loop or the empty state, and keeps the focus there.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';

export function LoopsScreen({ children }: { children: ReactNode }) {
  const screen = useRef<HTMLDivElement>(null);
  useKeptFocus(screen);
  useLayoutEffect(() => {
    if (document.activeElement === document.body) screen.current?.focus({ preventScroll: true });
  }, []);
  return (
    <div ref={screen} tabIndex={-1} className="h-full outline-none">
      {children}
    </div>
  );
}
