// Payment by telephone: a QR code to scan, and a button that checks whether the payment has arrived.
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import type { CheckoutRecord } from '@/lib/billing/billing-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface QRCodeCheckoutProps {
  checkoutSession: CheckoutRecord;
  /** Rejects when the service can't tell whether the order is paid. */
  onCheckStatus: () => Promise<void>;
  /**
   * Leaves the order to the parent; the component itself keeps no state about it.
   */
  onCancel: () => void;
  t: Translator;
}

export function QRCodeCheckout({ checkoutSession, onCheckStatus, onCancel, t }: QRCodeCheckoutProps) {
  // Nothing is saved here. The hook is used for its busy flag and its failure text, hence the new
  // name for saving.
  const { saving: checking, failure, save } = useSave();
  const text = (key: string) => t(`settings.billing.checkout.${key}`);

  // The promise carries no value, so a check that resolves tells this component nothing about the
  // payment: the parent has to change what is on show. Only a rejection is reported here, with the
  // 'failed' text as the fallback where the error has no better one.
  const check = () =>
    save(onCheckStatus, (error) => {
      console.error('Failed to check status:', error);
      return getLocalizedErrorMessage(error, t, text('failed'));
    });

  return (
    <Card>
      <div className="flex flex-col items-center gap-3 text-center">
        <h2 className="font-semibold text-base">{text('scanToPay')}</h2>
        <img
          src={checkoutSession.qr_code_url}
          alt="Payment QR Code"
          width={256}
          height={256}
          referrerPolicy="no-referrer"
          className="rounded-md border bg-white"
        />
        <p className="text-muted-foreground">{text('scanInstructions')}</p>
        <p className="select-text break-all">
          {text('orderNo')}: {checkoutSession.order_no}
        </p>
        <Notice>{failure}</Notice>
        <div className="flex flex-wrap justify-center gap-2">
          <Button type="button" variant="outline" onClick={onCancel}>
            {text('cancel')}
          </Button>
          <Button type="button" autoFocus loading={checking} onClick={check}>
            {text('checkPaymentStatus')}
          </Button>
        </div>
      </div>
    </Card>
  );
}
