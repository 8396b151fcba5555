// What became of a request, in a tinted box above the form. Assistive technology reads it at once.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';

const LOOKS = {
  error: 'border-destructive/30 bg-destructive/10 text-destructive',
  success: 'border-success/30 bg-success/10 text-success',
  warning: 'border-warning/30 bg-warning/10 text-warning',
  info: 'border-info/30 bg-info/10 text-info',
};

export interface NoticeProps {
  tone?: keyof typeof LOOKS;
  className?: string;
  /** Without a text there is no box. */
  children?: ReactNode;
}

export function Notice({ tone = 'error', className, children }: NoticeProps) {
  if (!children) return null;
  return (
    <div
      role={tone === 'error' ? 'alert' : 'status'}
      className={cn('break-words rounded-md border px-3 py-2 text-control', LOOKS[tone], className)}
    >
      {children}
    </div>
  );
}
