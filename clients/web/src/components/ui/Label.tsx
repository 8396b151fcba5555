// Names a control: a click on it focuses or toggles the control that `htmlFor` points to.
import { Label as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

export type LabelProps = ComponentProps<typeof Primitive.Root>;

export function Label({ className, ...rest }: LabelProps) {
  return (
    <Primitive.Root
      {...rest}
      className={cn(
        'font-medium text-control leading-none peer-disabled:cursor-not-allowed peer-disabled:opacity-70',
        className,
      )}
    />
  );
}
