// A short text beside a control, shown while the control is hovered or focused. Wraps exactly one element.
import { Tooltip as Primitive } from 'radix-ui';
import { createContext, type ReactElement, type ReactNode, useContext, useState } from 'react';
import { flushSync } from 'react-dom';
import { cn } from './class-names.ts';
import { Kbd } from './Kbd.tsx';
import { useEscape } from './use-escape.ts';

export type TooltipSide = 'top' | 'right' | 'bottom' | 'left';

/** True inside a provider. Tooltips outside of one bring their own, so that a control can be rendered alone. */
const ProvidedContext = createContext(false);

export function TooltipProvider({
  delayDuration = 500,
  children,
}: {
  /** Milliseconds of hovering before the first tooltip opens; the next one opens at once. */
  delayDuration?: number;
  children: ReactNode;
}) {
  return (
    <ProvidedContext.Provider value={true}>
      <Primitive.Provider delayDuration={delayDuration} skipDelayDuration={200}>
        {children}
      </Primitive.Provider>
    </ProvidedContext.Provider>
  );
}

/** Escape closes the tooltip and still reaches the dialog or the terminal below it. */
function GoesOnEscape({ onGone }: { onGone: () => void }) {
  useEscape(() => {
    flushSync(onGone);
    return false;
  });
  return null;
}

export interface TooltipProps {
  content: ReactNode;
  /** Keys as in "mod+k". */
  shortcut?: string;
  side?: TooltipSide;
  align?: 'start' | 'center' | 'end';
  className?: string;
  /** One element that accepts a ref and pointer handlers. */
  children: ReactElement;
}

export function Tooltip({
  content,
  shortcut,
  side = 'top',
  align = 'center',
  className,
  children,
}: TooltipProps) {
  const provided = useContext(ProvidedContext);
  const [open, setOpen] = useState(false);
  if (!content) return children;
  const tooltip = (
    <Primitive.Root disableHoverableContent open={open} onOpenChange={setOpen}>
      {open && <GoesOnEscape onGone={() => setOpen(false)} />}
      <Primitive.Trigger asChild>{children}</Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          side={side}
          align={align}
          sideOffset={6}
          collisionPadding={8}
          className={cn(
            'z-[70] flex max-w-80 select-none items-center gap-2 break-words rounded-md bg-tooltip px-2 py-1 text-tooltip-foreground text-xs',
            className,
          )}
        >
          {content}
          {shortcut && <Kbd shortcut={shortcut} />}
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
  return provided ? tooltip : <TooltipProvider>{tooltip}</TooltipProvider>;
}
