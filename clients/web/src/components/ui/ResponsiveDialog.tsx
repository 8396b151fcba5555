// A dialog for longer forms. It scrolls, and in a narrow window its buttons are stacked.

import { X } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { cn } from './class-names.ts';
import { DialogPanel, footerLook } from './Dialog.tsx';
import { useIsMounted } from './use-is-mounted.ts';

/**
 * Builds a dialog on the Radix primitives, with the parent holding the open state. The root puts
 * an overlay into a portal and renders its children inside that overlay, which centres them. The
 * content is the scrolling panel, and header, title, description, body and footer are laid out
 * within it. Closing is a request through `onOpenChange`; the dialog goes away when the parent
 * passes `open` as false.
 */
export interface ResponsiveDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  children?: ReactNode;
}

export function ResponsiveDialog({ open, onOpenChange, children }: ResponsiveDialogProps) {
  const mounted = useIsMounted();
  // Nothing is kept while closed, so the children lose their state and a form starts anew at the
  // next opening.
  if (!open || !mounted) return null;
  return (
    <Primitive.Root open onOpenChange={onOpenChange}>
      <Primitive.Portal>
        <Primitive.Overlay
          data-dialog-overlay=""
          className="fixed inset-0 z-50 flex animate-fade items-center justify-center bg-overlay p-4"
        >
          {children}
        </Primitive.Overlay>
      </Primitive.Portal>
    </Primitive.Root>
  );
}

/**
 * An explicit undefined for `aria-describedby` tells Radix that the missing description is
 * intended. It stands before the caller's props, so a caller can still set one.
 */
export function ResponsiveDialogContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <DialogPanel
      aria-describedby={undefined}
      {...rest}
      className={cn(
        'dialog-scroll max-h-[90vh] w-full max-w-lg overflow-y-auto rounded-md border bg-background p-4 text-foreground shadow-dialog outline-none md:p-6',
        className,
      )}
    />
  );
}

export interface ResponsiveDialogHeaderProps extends ComponentProps<'div'> {
  /**
   * Without this there is no close button. The header doesn't close the dialog itself, so the
   * handler has to change the parent's state.
   */
  onClose?: () => void;
}

export function ResponsiveDialogHeader({
  onClose,
  className,
  children,
  ...rest
}: ResponsiveDialogHeaderProps) {
  const t = useTranslations();
  return (
    <div {...rest} className={cn('mb-4 flex items-start justify-between gap-4', className)}>
      <div className="min-w-0">{children}</div>
      {onClose && (
        <button
          type="button"
          aria-label={t('common.close')}
          title={t('common.close')}
          onClick={onClose}
          className="focus-ring rounded-sm opacity-70 hover:opacity-100"
        >
          <X className="size-5" />
        </button>
      )}
    </div>
  );
}

/**
 * The Radix title gives the dialog its accessible name, and it works only inside the dialog's
 * root.
 */
export function ResponsiveDialogTitle({ className, ...rest }: ComponentProps<'h2'>) {
  return <Primitive.Title {...rest} className={cn('font-semibold text-lg', className)} />;
}

/**
 * A plain paragraph that Radix doesn't tie to the dialog; for that, pass `aria-describedby` to the
 * content.
 */
export function ResponsiveDialogDescription({ className, ...rest }: ComponentProps<'p'>) {
  return <p {...rest} className={cn('mt-1 text-control text-muted-foreground', className)} />;
}

export function ResponsiveDialogBody(props: ComponentProps<'div'>) {
  return <div {...props} />;
}

/**
 * The negative offsets mirror the content's padding (4, and 6 from `md` on), so change them
 * together. The reversed column puts the last button on top in a narrow window; in a wide one it
 * is at the right.
 */
export function ResponsiveDialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      {...rest}
      className={cn(
        footerLook,
        // Negative margins, to reach the edges of the padded dialog.
        '-mx-4 -bottom-4 -mb-4 md:-mx-6 md:-bottom-6 md:-mb-6 mt-1 flex flex-col-reverse gap-2 px-4 pt-3 pb-4 md:flex-row md:items-center md:justify-end md:px-6 md:pb-6',
        className,
      )}
    />
  );
}
