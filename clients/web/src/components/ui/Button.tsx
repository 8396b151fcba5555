// The button. "default" is the one main action of a view, "destructive" cannot be undone, "ghost" is for glyphs and toolbars.
import { cva, type VariantProps } from 'class-variance-authority';
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { cn } from './class-names.ts';
import { Spinner } from './Spinner.tsx';
import { ancestorsOf, focusNearRemoved } from './use-kept-focus.ts';

/** In the system's high-contrast mode, fills disappear and this border becomes visible. */
const edge = 'border border-transparent';

/** Only the look, for links that look like a button. */
export const buttonLook = cva(
  'focus-ring inline-flex shrink-0 cursor-default items-center justify-center gap-2 whitespace-nowrap rounded-md font-medium text-control transition-colors disabled:pointer-events-none disabled:opacity-50 [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4',
  {
    variants: {
      variant: {
        default: `${edge} bg-primary text-primary-foreground hover:bg-primary-strong`,
        secondary: `${edge} bg-secondary text-secondary-foreground hover:bg-muted`,
        destructive: `${edge} bg-destructive text-destructive-foreground hover:bg-destructive/90`,
        success: `${edge} bg-success-fill text-fill-foreground hover:bg-success-fill/90`,
        warning: `${edge} bg-warning-fill text-fill-foreground hover:bg-warning-fill/90`,
        outline: 'border border-input bg-background hover:bg-accent hover:text-accent-foreground',
        ghost: 'hover:bg-accent hover:text-accent-foreground',
        link: 'text-primary underline-offset-4 hover:underline',
      },
      size: {
        default: 'h-9 px-4',
        sm: 'h-8 px-3 text-xs',
        lg: 'h-10 px-8',
        icon: 'size-9',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
);

export interface ButtonProps extends ComponentProps<'button'>, VariantProps<typeof buttonLook> {
  /** Shows a spinner before the label, and ignores clicks. */
  loading?: boolean;
}

/** A button loses the focus when it is disabled. It gets it back when the work has ended, for use with the keyboard. */
function useFocusAfter(loading: boolean, disabled: boolean): void {
  const held = useRef<Element>(null);
  // Read before the button is disabled: some browsers take the focus from it at once.
  const focused = document.activeElement;
  useLayoutEffect(() => {
    if (loading || disabled) {
      // The element that had the focus when the form was sent; or this button.
      if (focused !== document.body && (loading || focused?.matches('button:disabled')))
        held.current = focused;
      return;
    }
    const before = held.current;
    held.current = null;
    if (document.activeElement === document.body && before instanceof HTMLElement) before.focus();
  }, [loading, disabled]);

  // Some buttons are removed while their work still runs.
  useLayoutEffect(
    () => () => {
      const pressed = held.current;
      const ancestors = ancestorsOf(pressed);
      queueMicrotask(() => {
        if (pressed && !pressed.isConnected && document.activeElement === document.body)
          focusNearRemoved(ancestors);
      });
    },
    [],
  );
}

export function Button({
  variant,
  size,
  loading = false,
  disabled,
  'aria-busy': busy,
  className,
  children,
  ...rest
}: ButtonProps) {
  useFocusAfter(loading, Boolean(disabled));
  return (
    <button
      data-autofocus={rest.autoFocus || undefined}
      {...rest}
      disabled={disabled || loading}
      aria-busy={loading || busy || undefined}
      className={cn(buttonLook({ variant, size }), className)}
    >
      {loading && <Spinner size="sm" />}
      {children}
    </button>
  );
}
