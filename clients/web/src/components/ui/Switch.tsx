// An on-off switch whose change takes effect at once.
import { Switch as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

/**
 * Gives the Radix switch its look and passes the caller's props on to the root. Root and thumb
 * both follow the `data-state` that Radix sets, so no state is held here.
 */
export type SwitchProps = ComponentProps<typeof Primitive.Root>;

/**
 * The track is 36 pixels wide, 34 inside its borders: the thumb of 16 stands at 1 or at 17 and
 * leaves a pixel free either way.
 */
export function Switch({ className, ...rest }: SwitchProps) {
  return (
    <Primitive.Root
      {...rest}
      className={cn(
        'peer focus-ring inline-flex h-5 w-9 shrink-0 items-center rounded-full border border-transparent bg-boundary transition-colors disabled:cursor-not-allowed disabled:opacity-50 data-[state=checked]:bg-primary',
        className,
      )}
    >
      <Primitive.Thumb className="block size-4 translate-x-px rounded-full bg-white transition-transform data-[state=checked]:translate-x-[17px]" />
    </Primitive.Root>
  );
}
