// The look of buttons, also for links that look like one.
import { cva } from 'class-variance-authority';

/** In the system's high-contrast mode, fills disappear and this border becomes visible. */
const edge = 'border border-transparent';

/**
 * Without arguments this gives the default variant in the default size. Filled variants share the
 * transparent `edge`, `outline` draws a visible border instead, and `ghost` and `link` have none.
 * An icon inside gets 16 pixels unless its class contains `size-`; that exception lets a caller
 * size an icon by its own class. Disabled buttons ignore the pointer, so their hover colours don't
 * appear either.
 */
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
