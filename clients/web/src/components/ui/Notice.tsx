// What became of a request, in a tinted box above the form. Assistive technology reads it at once.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';

const LOOKS = {
  error: 'border-destructive/30 bg-destructive/10 text-destructive',
  success: 'border-success/30 bg-success/10 text-success',
  warning: 'border-warning/30 bg-warning/10 text-warning',
};

export interface NoticeProps {
  tone?: keyof typeof LOOKS;
  className?: string;
  /** Buttons of the look "link", at the end of the text. */
  actions?: ReactNode;
  /** Without a text there is no box. */
  children?: ReactNode;
}

export function Notice({ tone = 'error', className, actions, children }: NoticeProps) {
  if (!children) return null;
  return (
    <div
      role={tone === 'error' ? 'alert' : 'status'}
      className={cn('break-words rounded-md border px-3 py-2 text-control', LOOKS[tone], className)}
    >
      {actions ? (
        <span className="flex flex-wrap items-start justify-between gap-x-4">
          <span className="min-w-0 flex-1 basis-60 break-words">{children}</span>
          <span className="flex gap-x-4 [&_button]:h-5 [&_button]:px-0">{actions}</span>
        </span>
      ) : (
        children
      )}
    </div>
  );
}
