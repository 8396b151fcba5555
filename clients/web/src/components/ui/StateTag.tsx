// A tag that names a state, in the state's colour. Long texts are truncated.
import type { ComponentProps, ReactNode } from 'react';
import { TONES, type Tone } from '@/theme/tones.ts';
import { cn } from './class-names.ts';

export interface StateTagProps extends ComponentProps<'span'> {
  tone?: Tone;
  /** Shown before the text. */
  icon?: ReactNode;
}

export function StateTag({ tone = 'neutral', icon, className, children, ...rest }: StateTagProps) {
  const { color, bgColor } = TONES[tone];
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex h-5 min-w-0 max-w-full items-center gap-1 rounded-full px-2 font-medium text-xs [&>svg]:size-3 [&>svg]:shrink-0',
        bgColor,
        color,
        className,
      )}
    >
      {icon}
      <span className="truncate">{children}</span>
    </span>
  );
}
