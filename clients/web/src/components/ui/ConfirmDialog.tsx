// Asks whether to go on. While the confirmed action runs, the dialog cannot be closed.
import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { cn } from './class-names.ts';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';

/**
 * Puts a question with a cancel and a confirm button, and leaves the open state to the caller.
 * Cancelling and the dialog's own close requests go through one guard that ignores them while
 * loading. Confirming awaits the caller's action and asks the caller to close only if it succeeds.
 * The variant selects the icon, its tint and the style of the confirm button.
 */
export type ConfirmVariant = 'default' | 'destructive' | 'warning' | 'success';

interface VariantLook {
  icon: LucideIcon;
  tint: string;
  button: ButtonProps['variant'];
}

/**
 * Typed as a `Record`, so a new variant doesn't compile until it has a look here. Only
 * `destructive` changes the confirm button; the others differ in icon and tint.
 */
const variantConfig: Record<ConfirmVariant, VariantLook> = {
  default: { icon: Info, tint: 'bg-primary/10 text-primary', button: 'default' },
  destructive: { icon: TriangleAlert, tint: 'bg-destructive/10 text-destructive', button: 'destructive' },
  warning: { icon: CircleAlert, tint: 'bg-warning/10 text-warning', button: 'default' },
  success: { icon: CircleCheck, tint: 'bg-success/10 text-success', button: 'default' },
};

export interface ConfirmOptions {
  title: string;
  /** The name of the record that the question is about. */
  subject?: string;
  /**
   * Line breaks in the text are kept.
   */
  description?: string;
  confirmText?: string;
  cancelText?: string;
  variant?: ConfirmVariant;
  showIcon?: boolean;
  /** Replaces the dialog's own loading state. */
  loading?: boolean;
  /**
   * Blocks only the confirm button, for instance until an input in `children` is valid; cancelling
   * still works.
   */
  confirmDisabled?: boolean;
  children?: ReactNode;
}

export interface ConfirmDialogProps extends ConfirmOptions {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Return the promise of the work: the dialog counts as running until it settles. A rejection
   * keeps the dialog open.
   */
  onConfirm: () => void | Promise<void>;
}

export function ConfirmDialog({
  open,
  onOpenChange,
  onConfirm,
  title,
  subject,
  description,
  confirmText = 'Confirm',
  cancelText = 'Cancel',
  variant = 'default',
  showIcon = true,
  loading: loadingByCaller,
  confirmDisabled = false,
  children,
}: ConfirmDialogProps) {
  const [running, setRunning] = useState(false);
  // `??` lets an explicit `false` from the caller win too, so `running` counts only when the prop
  // is left out.
  const loading = loadingByCaller ?? running;
  const { icon: Icon, tint, button } = variantConfig[variant];

  // Ignores the requested state, since the dialog can only ask to be closed here; opening is up to
  // the caller.
  const requestClose = () => {
    if (!loading) onOpenChange(false);
  };

  // Calls `onOpenChange` directly, because `requestClose` would still see `loading` as true. After
  // an error that call is skipped, and `finally` enables the buttons again for another try.
  const confirm = async () => {
    setRunning(true);
    try {
      await onConfirm();
      onOpenChange(false);
    } catch (error) {
      console.error('ConfirmDialog onConfirm error:', error);
    } finally {
      setRunning(false);
    }
  };

  // Without a description, `aria-describedby` is passed as an explicit undefined, so that the
  // content doesn't point to a description element that isn't rendered.
  return (
    <Dialog open={open} onOpenChange={requestClose}>
      <DialogContent className="max-w-sm" {...(description ? undefined : { 'aria-describedby': undefined })}>
        <DialogBody className="flex flex-col items-center pt-6 text-center">
          {showIcon && (
            <div className={cn('mb-4 flex size-12 items-center justify-center rounded-full', tint)}>
              <Icon className="size-6" />
            </div>
          )}
          <Primitive.Title asChild>
            <h3 className="font-semibold text-lg">{title}</h3>
          </Primitive.Title>
          {subject && <p className="mt-1 w-full break-words font-medium text-control">{subject}</p>}
          {description && (
            <Primitive.Description className="mt-2 whitespace-pre-line text-control text-muted-foreground">
              {description}
            </Primitive.Description>
          )}
          {children && <div className="mt-4 w-full text-left">{children}</div>}
        </DialogBody>
        <DialogFooter className="justify-center gap-3">
          <Button
            type="button"
            variant="outline"
            className="min-w-25"
            // The safe answer.
            autoFocus
            disabled={loading}
            onClick={requestClose}
          >
            {cancelText}
          </Button>
          <Button
            type="button"
            variant={button}
            className="min-w-25"
            loading={loading}
            disabled={confirmDisabled}
            onClick={confirm}
          >
            {loading ? 'Loading...' : confirmText}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
