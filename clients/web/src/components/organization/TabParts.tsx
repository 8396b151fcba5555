// The parts of a settings tab, one below the other. Their box takes the focus when the focused row is removed.
import { type ReactNode, useRef } from 'react';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';

export function TabParts({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-4 outline-none">
      {children}
    </div>
  );
}
