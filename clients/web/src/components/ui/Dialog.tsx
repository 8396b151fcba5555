// The modal dialog and its layout parts. It asks to be closed through `onOpenChange(false)`; the caller decides.
import { Dialog as Primitive } from 'radix-ui';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { cn } from './class-names.ts';
import { focusFirstField, ReturnAtOnce, useReturnFocus } from './return-focus.ts';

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

/** The kit's controls set it beside `autoFocus`, since React doesn't write that attribute into the page. */
const ASKS_FOR_FOCUS = '[data-autofocus]';

/** A click beside a dialog removes the focus from it. If the dialog stays open, the field gets the focus back. */
function restoreFocus(focused: Element | null): void {
  setTimeout(() => {
    if (document.activeElement === document.body && focused instanceof HTMLElement) focused.focus();
  });
}

/**
 * The box of every dialog. It opens on the field that asks for the focus, or on its first text field, or on itself: what the
 * user types on must not press a button. It keeps the focus while it is open, and returns it when it closes. Once the user has typed into
 * a form in it, a click beside the dialog, such as on a toast that covers it, doesn't close it.
 */
export function DialogPanel({
  onOpenAutoFocus = focusFirstField,
  onInteractOutside,
  children,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  const returning = useReturnFocus();
  const hasTyped = useRef(false);
  const focused = useRef<Element>(null);
  return (
    <Primitive.Content
      {...returning}
      onInput={({ target }) => {
        hasTyped.current ||= target instanceof Element && target.closest('form') !== null;
      }}
      onFocus={({ target }) => {
        focused.current = target;
      }}
      onOpenAutoFocus={(event) => {
        // A panel below this dialog kept the focus until now, and has taken it back from the field with `autoFocus`.
        const asked = (event.target as Element).querySelector<HTMLElement>(ASKS_FOR_FOCUS);
        if (!asked) return onOpenAutoFocus(event);
        event.preventDefault();
        asked.focus();
      }}
      onInteractOutside={(event) => {
        if (hasTyped.current) event.preventDefault();
        onInteractOutside?.(event);
        restoreFocus(focused.current);
      }}
      {...rest}
    >
      {children}
      <ReturnAtOnce {...returning} {...rest} />
    </Primitive.Content>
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
