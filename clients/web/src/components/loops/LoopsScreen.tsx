// What every page of the loops stands in. A deleted loop gives way to the next one, or to the invitation to create one: the
// keys go there with their person.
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
