// Ends the subscription: at the end of what is paid for, or at once.
import { CalendarClock, TriangleAlert, Zap } from 'lucide-react';
import { useState } from 'react';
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
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { requestCancelSubscriptionConnect } from '@/lib/billing/billing-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { longDate } from './plan-looks.ts';

/**
 * Exists only in the dialog. The request takes a boolean instead: 'immediate' becomes true and
 * 'end_of_period' false.
 */
type CancelType = 'end_of_period' | 'immediate';

/**
 * The parent controls `open`, so the dialog closes only when it reacts to `onOpenChange(false)`.
 * `periodEnd` has to be a date that `longDate` can format. `onCancelled` runs only after the
 * request has succeeded.
 */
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
  // Starts with the choice that keeps what is paid for, so confirming without touching the tiles
  // never ends the subscription at once. The billing page mounts the dialog anew for each opening,
  // so an earlier choice is not remembered.
  const [cancelType, setCancelType] = useState<CancelType>('end_of_period');
  const text = (key: string) => t(`settings.billing.cancel.${key}`);
  // Shared by the header, the button that keeps the subscription and the save hook, so all three
  // close the dialog through the parent in the same way.
  const close = () => onOpenChange(false);
  // The hook keeps the busy flag and the error texts, so the dialog has no state of its own for
  // them. While `loading` is true the tiles and the button that keeps the subscription are
  // disabled, which holds the choice still during the request.
  const {
    saving: loading,
    failure,
    reason,
    save,
  } = useDialogSave({
    failedText: text('failed'),
    logLabel: 'Failed to cancel the subscription:',
    // Turns the error into a text in the user's language. In the dialog `reason` takes precedence,
    // and the general `failure` is shown only where there is no reason.
    reasonOf: (error) => getLocalizedErrorMessage(error, t, ''),
    onClose: close,
  });

  // Request and callback run inside one function given to `save`. A rejected request skips
  // `onCancelled` and reaches the hook as an error, so the parent never hears of a cancellation
  // that didn't happen.
  const cancel = () =>
    save(async () => {
      // The organisation is read at the moment of the press, not when the dialog was rendered. The
      // comparison makes the flag: with the preselected tile it sends false.
      await requestCancelSubscriptionConnect(currentOrgSlug(), cancelType === 'immediate');
      onCancelled();
    });

  // The extra warning depends on the selected tile alone, so it comes and goes as the user moves
  // between the two choices, before anything is sent.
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
          <Notice>{reason || failure}</Notice>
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
