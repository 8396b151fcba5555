// Ends the subscription: at the end of what is paid for, or at once.
import { CalendarClock, TriangleAlert, Zap } from 'lucide-react';
import { useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { ChoiceTiles } from '@/components/ui/ChoiceTiles.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import {
  ResponsiveDialog,
  ResponsiveDialogBody,
  ResponsiveDialogContent,
  ResponsiveDialogDescription,
  ResponsiveDialogFooter,
  ResponsiveDialogHeader,
  ResponsiveDialogTitle,
} from '@/components/ui/ResponsiveDialog.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { requestCancelSubscriptionConnect } from '@/lib/billing/billing-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { longDate } from './plan-looks.ts';

type CancelType = 'end_of_period' | 'immediate';

export interface CancelSubscriptionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  periodEnd: string;
  onCancelled: () => void;
  t: Translator;
}

export function CancelSubscriptionDialog({
  open,
  onOpenChange,
  periodEnd,
  onCancelled,
  t,
}: CancelSubscriptionDialogProps) {
  const latest = useLatestOnly();
  const [cancelType, setCancelType] = useState<CancelType>('end_of_period');
  const [loading, setLoading] = useState(false);
  const [failure, setFailure] = useState('');
  const text = (key: string) => t(`settings.billing.cancel.${key}`);
  const close = () => onOpenChange(false);

  const cancel = async () => {
    const turn = latest.start();
    setLoading(true);
    setFailure('');
    try {
      await requestCancelSubscriptionConnect(currentOrgSlug(), cancelType === 'immediate');
      onCancelled();
      if (turn.newest()) close();
    } catch (error) {
      const reason = getLocalizedErrorMessage(error, t, text('failed'));
      // Whoever has closed the dialog meanwhile would take the subscription for cancelled.
      if (turn.newest()) setFailure(reason);
      else toast.error(text('failed'), { description: reason });
    }
    setLoading(false);
  };

  return (
    <ResponsiveDialog open={open} onOpenChange={onOpenChange}>
      <ResponsiveDialogContent>
        <ResponsiveDialogHeader onClose={close}>
          <div className="flex items-start gap-3">
            <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-attention/10 text-attention">
              <TriangleAlert className="size-5" />
            </span>
            <div className="min-w-0">
              <ResponsiveDialogTitle>{text('title')}</ResponsiveDialogTitle>
              <ResponsiveDialogDescription>{text('description')}</ResponsiveDialogDescription>
            </div>
          </div>
        </ResponsiveDialogHeader>
        <ResponsiveDialogBody className="flex flex-col gap-3 pb-2">
          <ChoiceTiles
            label={text('title')}
            value={cancelType}
            onValueChange={setCancelType}
            disabled={loading}
            options={[
              {
                value: 'end_of_period',
                icon: <CalendarClock />,
                label: text('endOfPeriod'),
                after: <StateTag tone="success">{text('recommended')}</StateTag>,
                description: t('settings.billing.cancel.endOfPeriodDesc', { date: longDate(periodEnd) }),
              },
              {
                value: 'immediate',
                icon: <Zap />,
                label: text('immediate'),
                description: text('immediateDesc'),
                isDestructive: true,
              },
            ]}
          />
          {cancelType === 'immediate' && <Notice tone="warning">{text('immediateWarning')}</Notice>}
          <Notice>{failure}</Notice>
        </ResponsiveDialogBody>
        <ResponsiveDialogFooter>
          <Button type="button" variant="outline" disabled={loading} onClick={close}>
            {text('keepSubscription')}
          </Button>
          <Button type="button" variant="destructive" loading={loading} onClick={cancel}>
            {text(loading ? 'cancelling' : 'confirmCancel')}
          </Button>
        </ResponsiveDialogFooter>
      </ResponsiveDialogContent>
    </ResponsiveDialog>
  );
}
