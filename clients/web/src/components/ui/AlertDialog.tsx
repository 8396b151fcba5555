// A confirmation whose layout is up to its caller. Only its own buttons and Escape close it, not a click outside.
import { AlertDialog as Primitive } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { buttonLook } from './Button.tsx';
import { cn } from './class-names.ts';
import { DialogFooter, DialogHeader, overlayLook, panelLook } from './Dialog.tsx';
import { ReturnAtOnce, useReturnFocus } from './return-focus.ts';

/**
 * Wraps the Radix alert dialog in the looks of the ordinary dialog and button. The caller holds
 * the open state: Radix asks for a change through `onOpenChange`, and the dialog closes once
 * `open` is false. The other parts must be rendered inside `AlertDialog`, whose context connects
 * them.
 */
export interface AlertDialogProps {
  open: boolean;
  onOpenChange?: (open: boolean) => void;
  children?: ReactNode;
}

export function AlertDialog({ open, onOpenChange, children }: AlertDialogProps) {
  return (
    <Primitive.Root open={open} onOpenChange={onOpenChange}>
      {children}
    </Primitive.Root>
  );
}

/**
 * The panel sits inside the overlay, not beside it, so the overlay's classes also lay it out.
 */
export function AlertDialogContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Overlay className={overlayLook}>
        <AlertPanel {...rest} className={cn(panelLook, 'max-w-md', className)} />
      </Primitive.Overlay>
    </Primitive.Portal>
  );
}

/**
 * A component of its own, so that its hook runs when the panel is mounted, not while the dialog is
 * closed.
 */
function AlertPanel({ children, ...rest }: ComponentProps<typeof Primitive.Content>) {
  const returning = useReturnFocus();
  return (
    <Primitive.Content {...returning} {...rest}>
      {children}
      <ReturnAtOnce {...returning} />
    </Primitive.Content>
  );
}

export const AlertDialogHeader = DialogHeader;
export const AlertDialogFooter = DialogFooter;

export function AlertDialogTitle({ className, ...rest }: ComponentProps<'h2'>) {
  return <Primitive.Title {...rest} className={cn('font-semibold text-lg', className)} />;
}

export function AlertDialogDescription({ className, ...rest }: ComponentProps<'p'>) {
  return (
    <Primitive.Description {...rest} className={cn('mt-1 text-control text-muted-foreground', className)} />
  );
}

export function AlertDialogCancel({ className, ...rest }: ComponentProps<'button'>) {
  return <Primitive.Cancel {...rest} className={cn(buttonLook({ variant: 'outline' }), className)} />;
}

/**
 * Radix closes the dialog on this click as on Cancel, unless the click handler prevents the
 * default.
 */
export function AlertDialogAction({ className, ...rest }: ComponentProps<'button'>) {
  return <Primitive.Action {...rest} className={cn(buttonLook(), className)} />;
}
