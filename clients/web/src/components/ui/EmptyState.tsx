// Says what belongs into an empty list or page, and offers the action that fills it.
import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from './class-names.ts';

/**
 * One `size` passes through these three tables, so box, icon and title scale together. They must
 * keep the same keys, and each falls back to `default` when `size` is undefined.
 */
const boxLook = cva('flex flex-col items-center justify-center text-center', {
  variants: {
    size: { compact: 'gap-3 px-4 py-8', default: 'gap-4 px-6 py-12', full: 'gap-5 px-8 py-24' },
  },
  defaultVariants: { size: 'default' },
});
/**
 * The svg fills this box, so the box decides how large the icon is, not the svg's own width and
 * height.
 */
const iconLook = cva('flex items-center justify-center text-muted-foreground [&_svg]:size-full', {
  variants: { size: { compact: 'size-8', default: 'size-10', full: 'size-12' } },
  defaultVariants: { size: 'default' },
});
const titleLook = cva('', {
  variants: {
    size: {
      compact: 'font-medium text-control',
      default: 'font-semibold text-[16px]/6',
      full: 'font-semibold text-lg',
    },
  },
  defaultVariants: { size: 'default' },
});

/**
 * The div's own `title` is a plain string attribute; it is left out so that the heading can take
 * any node.
 */
export interface EmptyStateProps extends Omit<ComponentProps<'div'>, 'title'>, VariantProps<typeof boxLook> {
  icon?: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
}

/**
 * Other attributes land on the outer div, which is how `ErrorState` sets its `role` and `ref`.
 */
export function EmptyState({ size, icon, title, description, actions, className, ...rest }: EmptyStateProps) {
  return (
    <div {...rest} className={cn(boxLook({ size }), className)}>
      {icon && <div className={iconLook({ size })}>{icon}</div>}
      <h2 className={titleLook({ size })}>{title}</h2>
      {description && (
        <p
          className={cn('max-w-prose text-muted-foreground', size === 'compact' ? 'text-xs' : 'text-control')}
        >
          {description}
        </p>
      )}
      {actions && <div className="flex items-center gap-2">{actions}</div>}
    </div>
  );
}
