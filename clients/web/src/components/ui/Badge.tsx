// A small inline tag that stands out: a count, a kind, a new state. For lasting states use `StateTag`.
import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { TONES } from '@/theme/tones.ts';
import { cn } from './class-names.ts';

/**
 * Maps each variant to its classes, taking the fills of the tones from the theme, so a changed
 * tone also changes here. The base has a transparent border, so `outline`, which only colours it,
 * has the same size as the others.
 */
const badgeLook = cva(
  'inline-flex items-center gap-1 whitespace-nowrap rounded-md border border-transparent px-2 py-px font-semibold text-xs',
  {
    variants: {
      variant: {
        default: 'bg-primary text-primary-foreground',
        secondary: 'bg-secondary text-secondary-foreground',
        neutral: TONES.neutral.fill,
        info: TONES.info.fill,
        success: TONES.success.fill,
        warning: TONES.warning.fill,
        attention: TONES.attention.fill,
        takeover: TONES.takeover.fill,
        destructive: TONES.destructive.fill,
        outline: 'border-border text-foreground',
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

export interface BadgeProps extends ComponentProps<'div'>, VariantProps<typeof badgeLook> {}

/**
 * Takes `variant` out of the props, so that it doesn't reach the div as an attribute.
 */
export function Badge({ variant, className, ...rest }: BadgeProps) {
  return <div {...rest} className={cn(badgeLook({ variant }), className)} />;
}
