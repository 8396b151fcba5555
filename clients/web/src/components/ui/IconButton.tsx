// A small button that shows only an icon. Its label is its tooltip and its name for assistive technology.
import type { ReactNode } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { cn } from './class-names.ts';
import { Spinner } from './Spinner.tsx';
import { Tooltip, type TooltipSide } from './Tooltip.tsx';

export interface IconButtonProps extends Omit<ButtonProps, 'size' | 'aria-label' | 'title'> {
  label: string;
  /** Keys as in "mod+k"; shown in the tooltip. */
  shortcut?: string;
  side?: TooltipSide;
  /** Its work is under way: shows a spinner instead of the icon. The button stays enabled, and keeps the focus. */
  busy?: boolean;
  /** "default" is 28 pixels square, "lg" 32. */
  size?: 'default' | 'lg';
  children: ReactNode;
}

export function IconButton({
  label,
  shortcut,
  side = 'bottom',
  busy = false,
  size = 'default',
  variant = 'ghost',
  type = 'button',
  className,
  children,
  ...rest
}: IconButtonProps) {
  return (
    <Tooltip content={label} shortcut={shortcut} side={side}>
      <Button
        {...rest}
        type={type}
        variant={variant}
        size="icon"
        aria-label={label}
        aria-busy={busy || undefined}
        className={cn(size === 'lg' ? 'size-8' : 'size-7', 'text-muted-foreground', className)}
      >
        {busy ? <Spinner size="sm" /> : children}
      </Button>
    </Tooltip>
  );
}
