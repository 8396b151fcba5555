// One sentence above the billing page, with what can be done about it.
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice, type NoticeProps } from '@/components/ui/Notice.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface BillingBannerProps {
  tone: NoticeProps['tone'];
  text: string;
  /** Before the button that takes the banner away. */
  actions?: ReactNode;
  onDismiss: () => void;
  t: Translator;
}

export function BillingBanner({ tone, text, actions, onDismiss, t }: BillingBannerProps) {
  if (!text) return null;
  return (
    <Notice tone={tone}>
      <span className="flex items-start justify-between gap-4">
        <span className="min-w-0 break-words">{text}</span>
        <span className="flex shrink-0 gap-4">
          {actions}
          <Button type="button" variant="link" className="h-5 px-0 text-current" onClick={onDismiss}>
            {t('settings.billingPage.dismiss')}
          </Button>
        </span>
      </span>
    </Notice>
  );
}
