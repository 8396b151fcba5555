// The outcome of a request, in a tinted box above the form. Screen readers read it out at once.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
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
  /** What the user can do about it: buttons with the variant "link". */
  actions?: ReactNode;
  /** Adds a button that dismisses the notice. */
  onDismiss?: () => void;
  /** Without a text there is no box. */
  children?: ReactNode;
}

/** Scrolls a form to the reason why it was refused, when the form is longer than its dialog. The footer is always in view. */
function showInForm(box: HTMLElement | null): void {
  if (box?.closest('form, [role="dialog"]') && !box.closest('.dialog-footer'))
    box.scrollIntoView?.({ block: 'nearest' });
}

export function Notice({ tone = 'error', className, actions, onDismiss, children }: NoticeProps) {
  const t = useTranslations();
  if (!children) return null;
  const hasButtons = Boolean(actions || onDismiss);
  return (
    <div
      ref={tone === 'error' ? showInForm : undefined}
      role={tone === 'error' ? 'alert' : 'status'}
      className={cn(
        'break-words rounded-md border px-3 py-2 text-control',
        hasButtons && 'flex items-start gap-3',
        LOOKS[tone],
        className,
      )}
    >
      {hasButtons ? (
        <div className="flex min-w-0 flex-1 flex-wrap justify-between gap-x-4">
          <div className="min-w-0 max-w-full">{children}</div>
          {actions && (
            <div className="flex gap-4 [&_button]:h-5 [&_button]:px-0 [&_button]:text-current [&_button]:underline">
              {actions}
            </div>
          )}
        </div>
      ) : (
        children
      )}
      {onDismiss && (
        <button
          type="button"
          aria-label={t('reminders.dismiss')}
          title={t('reminders.dismiss')}
          onClick={onDismiss}
          className="focus-ring shrink-0 rounded-sm p-0.5 opacity-70 hover:opacity-100"
        >
          <X className="size-4" />
        </button>
      )}
    </div>
  );
}
