// The modal dialog and its layout parts. It closes only when its caller, asked through `onOpenChange(false)`, says so.
import { Dialog as Primitive } from 'radix-ui';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { cn } from './class-names.ts';
import { useReturnFocus } from './return-focus.ts';

/** Dims the page; the panel is centred in it. */
export const overlayLook = 'fixed inset-0 z-50 grid animate-fade place-items-center bg-overlay p-4';
/** Scrolls by itself when its content is higher than the window, all but its footer. */
export const panelLook =
  'dialog-scroll relative max-h-[calc(100dvh-2rem)] w-full max-w-lg overflow-y-auto rounded-md border bg-background text-foreground shadow-dialog outline-none';
/** Stays at the lower edge of a panel that scrolls. */
export const footerLook = 'dialog-footer sticky z-10 bg-background';

export interface DialogProps {
  open: boolean;
  onOpenChange?: (open: boolean) => void;
  children?: ReactNode;
}

export function Dialog({ open, onOpenChange, children }: DialogProps) {
  return (
    <Primitive.Root open={open} onOpenChange={onOpenChange}>
      {children}
    </Primitive.Root>
  );
}

/** The kit's text fields say so in their page, which React keeps to itself. */
const ASKS_FOR_FOCUS = '[data-autofocus]';

/** A press beside a dialog takes the focus out of it. Where the dialog stays, so does the place for the next key. */
function focusAgain(focused: Element | null): void {
  setTimeout(() => {
    if (document.activeElement === document.body && focused instanceof HTMLElement) focused.focus();
  });
}

/**
 * Every dialog's own box: it keeps the focus while it is there, and returns it. Once something was typed into a form of it,
 * a press beside it, such as on a message that covers it, closes nothing.
 */
export function DialogPanel({
  onOpenAutoFocus,
  onInteractOutside,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  const hasTyped = useRef(false);
  const focused = useRef<Element>(null);
  return (
    <Primitive.Content
      {...useReturnFocus()}
      onInput={({ target }) => {
        hasTyped.current ||= target instanceof Element && target.closest('form') !== null;
      }}
      onFocus={({ target }) => {
        focused.current = target;
      }}
      onOpenAutoFocus={(event) => {
        // A panel below holds on to the keys until now, and took them back from the field that had asked for them.
        const asked = (event.target as Element).querySelector<HTMLElement>(ASKS_FOR_FOCUS);
        if (!asked) return onOpenAutoFocus?.(event);
        event.preventDefault();
        asked.focus();
      }}
      onInteractOutside={(event) => {
        if (hasTyped.current) event.preventDefault();
        onInteractOutside?.(event);
        focusAgain(focused.current);
      }}
      {...rest}
    />
  );
}

export interface DialogContentProps extends Omit<ComponentProps<typeof Primitive.Content>, 'title'> {
  /** The dialog's heading; without it the caller builds one from `DialogHeader` and `DialogTitle`. */
  title?: string;
  description?: string;
}

export function DialogContent({ title, description, className, children, ...rest }: DialogContentProps) {
  return (
    <Primitive.Portal>
      <Primitive.Overlay className={overlayLook}>
        <DialogPanel
          {...(title && !description ? { 'aria-describedby': undefined } : undefined)}
          {...rest}
          className={cn(panelLook, className)}
        >
          {title && (
            <DialogHeader>
              <DialogTitle>{title}</DialogTitle>
              {description && <DialogDescription>{description}</DialogDescription>}
            </DialogHeader>
          )}
          {children}
        </DialogPanel>
      </Primitive.Overlay>
    </Primitive.Portal>
  );
}

export function DialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return <div {...rest} className={cn('px-6 pt-6 pb-2', className)} />;
}

export function DialogTitle({ className, ...rest }: ComponentProps<'h2'>) {
  return <Primitive.Title {...rest} className={cn('font-semibold text-lg', className)} />;
}

export function DialogDescription({ className, ...rest }: ComponentProps<'p'>) {
  return (
    <Primitive.Description {...rest} className={cn('mt-1 text-control text-muted-foreground', className)} />
  );
}

export function DialogBody({ className, ...rest }: ComponentProps<'div'>) {
  return <div {...rest} className={cn('px-6 py-2', className)} />;
}

export function DialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      {...rest}
      className={cn(footerLook, 'bottom-0 flex items-center justify-end gap-2 px-6 pt-3 pb-6', className)}
    />
  );
}
