// A check box with two states.
import { Check } from 'lucide-react';
import { Checkbox as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

export interface CheckboxProps
  extends Omit<ComponentProps<typeof Primitive.Root>, 'checked' | 'onCheckedChange'> {
  checked?: boolean;
  onCheckedChange?: (checked: boolean) => void;
}

export function Checkbox({ className, onCheckedChange, ...rest }: CheckboxProps) {
  return (
    <Primitive.Root
      {...rest}
      onCheckedChange={(state) => onCheckedChange?.(state === true)}
      className={cn(
        'peer group/check focus-ring size-4 shrink-0 rounded-sm border border-boundary bg-background disabled:cursor-not-allowed disabled:opacity-50 data-[state=checked]:border-primary data-[state=checked]:bg-primary data-[state=checked]:text-primary-foreground',
        className,
      )}
    >
      {/* The library's own indicator reads computed styles when it appears, which is slow on a page with many tasks. */}
      <Check className="mx-auto hidden size-3 group-data-[state=checked]/check:block" strokeWidth={3} />
    </Primitive.Root>
  );
}
