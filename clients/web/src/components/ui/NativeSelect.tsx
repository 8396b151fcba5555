// The platform's own drop-down, styled like the other fields.
import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';
import { fieldLook } from './Input.tsx';

export function NativeSelect({ className, ...rest }: ComponentProps<'select'>) {
  return (
    <div className={cn('relative', className)}>
      <select {...rest} className={cn(fieldLook, 'h-9 appearance-none truncate bg-background pr-9 pl-3')} />
      <ChevronDown className="pointer-events-none absolute top-2.5 right-3 size-4 text-muted-foreground" />
    </div>
  );
}
