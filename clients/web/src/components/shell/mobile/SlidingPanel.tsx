// A panel that slides in over the dimmed window. A tap beside it, a swipe or Escape closes it.
import type { ComponentProps, ReactNode } from 'react';
import { Drawer } from 'vaul';
import { cn } from '@/components/ui/class-names.ts';
import { focusDialogItself, useReturnFocus } from '@/components/ui/return-focus.ts';

export interface SlidingPanelProps {
  from: 'left' | 'right' | 'bottom';
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Only for assistive technology. */
  title: string;
  /** Called after the panel has closed, when other elements can take the focus again. */
  onClosed?: () => void;
  className?: string;
  children?: ReactNode;
}

const EDGES = {
  left: 'inset-y-0 left-0 border-r',
  right: 'inset-y-0 right-0 border-l',
  bottom: 'inset-x-0 bottom-0 rounded-t-md border-t pb-[env(safe-area-inset-bottom)]',
};

/** Exists only while the panel is open. */
function PanelBox({ onClosed, ...rest }: ComponentProps<typeof Drawer.Content> & { onClosed?: () => void }) {
  const { onBlur, onCloseAutoFocus } = useReturnFocus();
  return (
    <Drawer.Content
      {...rest}
      // The drawer library would leave the focus on the hidden page.
      onOpenAutoFocus={focusDialogItself}
      onBlur={onBlur}
      onCloseAutoFocus={(event) => {
        onCloseAutoFocus(event);
        onClosed?.();
      }}
    />
  );
}

export function SlidingPanel({
  from,
  open,
  onOpenChange,
  title,
  onClosed,
  className,
  children,
}: SlidingPanelProps) {
  return (
    <Drawer.Root direction={from} open={open} onOpenChange={onOpenChange}>
      <Drawer.Portal>
        <Drawer.Overlay className={cn('fixed inset-0 z-40 bg-overlay', briskLook)} />
        <PanelBox
          aria-describedby={undefined}
          onClosed={onClosed}
          className={cn(
            'fixed z-40 flex flex-col bg-background outline-none',
            briskLook,
            EDGES[from],
            className,
          )}
        >
          <Drawer.Title className="sr-only">{title}</Drawer.Title>
          {children}
        </PanelBox>
      </Drawer.Portal>
    </Drawer.Root>
  );
}

/** The drawer library's animations take half a second, longer than the application's limit. */
const briskLook = 'duration-150! [animation-duration:150ms]!';
