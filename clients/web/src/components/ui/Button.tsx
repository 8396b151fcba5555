// The button. "default" is the one main action of a view, "destructive" cannot be undone, "ghost" is for glyphs and toolbars.
import type { VariantProps } from 'class-variance-authority';
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { buttonLook } from './button-look.ts';
import { cn } from './class-names.ts';
import { Spinner } from './Spinner.tsx';
import { ancestorsOf, focusNearRemoved } from './use-kept-focus.ts';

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
