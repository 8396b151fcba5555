// What became of a request, in a tinted box above the form. Assistive technology reads it at once.
import { X } from 'lucide-react';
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
  /** Puts a button there that takes the notice away. */
  onDismiss?: () => void;
  className?: string;
  /** Buttons of the look "link", at the end of the text. */
  actions?: ReactNode;
  /** Without a text there is no box. */
  children?: ReactNode;
}

export function Notice({ tone = 'error', onDismiss, className, actions, children }: NoticeProps) {
  if (!children) return null;
  return (
    <div
      role={tone === 'error' ? 'alert' : 'status'}
      className={cn(
        'break-words rounded-md border px-3 py-2 text-control',
        onDismiss && 'flex items-start justify-between gap-2',
        LOOKS[tone],
        className,
      )}
    >
      {actions ? (
        <span className="flex min-w-0 flex-1 flex-wrap items-start justify-between gap-x-4">
          <span className="min-w-0 flex-1 basis-60 break-words">{children}</span>
          <span className="flex gap-x-4 [&_button]:h-5 [&_button]:px-0">{actions}</span>
        </span>
      ) : onDismiss ? (
        <div className="min-w-0">{children}</div>
      ) : (
        children
      )}
      {onDismiss && (
        <button
          type="button"
          aria-label="Dismiss"
          onClick={onDismiss}
          className="focus-ring shrink-0 rounded-sm p-0.5 opacity-70 hover:opacity-100"
        >
          <X className="size-4" />
        </button>
      )}
    </div>
  );
}
