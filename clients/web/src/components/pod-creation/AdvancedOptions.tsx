// A collapsible section for the less common choices of a form.
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * Shows a button that opens and closes its children, closed at first. The children are mounted
 * only while open, so state of their own is lost on closing, and values that must last belong to
 * the caller. `aria-controls` is left out while closed, as its target doesn't exist then.
 */
export function AdvancedOptions({ children, t }: { children: ReactNode; t: Translator }) {
  const [open, setOpen] = useState(false);
  const contentId = useId();
  const button = useRef<HTMLButtonElement>(null);
  // Runs once the content is in the page but before it is painted. The second `?.` is for
  // environments without `scrollIntoView`, such as jsdom.
  useLayoutEffect(() => {
    // Otherwise the choices would open below the visible part of the form.
    if (open) button.current?.scrollIntoView?.({ block: 'start' });
  }, [open]);
  return (
    <div>
      <button
        ref={button}
        type="button"
        aria-expanded={open}
        aria-controls={open ? contentId : undefined}
        onClick={() => setOpen(!open)}
        className="focus-ring -ml-2 flex h-8 cursor-default items-center gap-2 rounded-md px-2 text-left font-medium text-control hover:bg-accent"
      >
        <ChevronRight
          className={cn('size-4 text-muted-foreground transition-transform', open && 'rotate-90')}
        />
        {t('ide.createPod.advancedOptions')}
      </button>
      {open && (
        <div id={contentId} className="flex flex-col gap-4 pt-3">
          {children}
        </div>
      )}
    </div>
  );
}
