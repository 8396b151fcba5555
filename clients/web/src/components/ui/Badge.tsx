// A small inline tag: a state, a count, a kind.
import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

const badgeLook = cva(
  'inline-flex items-center gap-1 whitespace-nowrap rounded-md border border-transparent px-2 py-px font-semibold text-xs',
  {
    variants: {
      variant: {
        default: 'bg-primary text-primary-foreground',
        secondary: 'bg-secondary text-secondary-foreground',
        destructive: 'bg-destructive text-destructive-foreground',
        outline: 'border-border text-foreground',
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

export interface BadgeProps extends ComponentProps<'div'>, VariantProps<typeof badgeLook> {}

export function Badge({ variant, className, ...rest }: BadgeProps) {
  return <div {...rest} className={cn(badgeLook({ variant }), className)} />;
}
