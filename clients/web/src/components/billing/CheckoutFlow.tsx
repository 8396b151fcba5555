// An order and its price. The payment itself happens outside: in the system's browser, or on a telephone that scans a QR
// code.
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import {
  type BillingCycle,
  type CheckoutInput,
  type CheckoutRecord,
  createCheckoutConnect,
  type DeploymentInfoRecord,
  type PlanRecord,
} from '@/lib/billing/billing-client.ts';
import { totalText } from '@/lib/billing/checkout-price.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { type Translator, useLocale } from '@/lib/i18n/translations.tsx';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { open } from '@/lib/window/desktop-shell.ts';
import { webAddress } from '@/lib/window/outside-address.ts';
import { BillingCycleSelector } from './BillingCycleSelector.tsx';
import { QRCodeCheckout } from './QRCodeCheckout.tsx';
import { SeatSelector } from './SeatSelector.tsx';

/**
 * `billingCycle` and `seats` are only starting values. The component copies them into its own
 * state when it mounts, so changing them later has no effect on an order already on screen.
 */
export interface CheckoutFlowProps {
  plan: PlanRecord;
  /**
   * Narrowed to the two kinds that this form can place. The kind also decides whether a seat count
   * is sent with the order.
   */
  orderType: Extract<CheckoutInput['order_type'], 'subscription' | 'plan_upgrade'>;
  billingCycle?: BillingCycle;
  seats?: number;
  /** Where the payment provider sends the user afterwards. */
  currentUrl: string;
  deploymentInfo?: DeploymentInfoRecord;
  /**
   * Called once the order exists and its payment page or QR code is available. That says nothing
   * about the payment itself, which is asked for through `onCheckStatus`.
   */
  onCheckoutCreated: (session: CheckoutRecord) => void;
  onError: (text: string) => void;
  onCancel: () => void;
  /** Rejects when the service can't tell whether the order is paid. */
  onCheckStatus: () => Promise<void>;
  t: Translator;
}

/**
 * From deployment type to the translation key of a note under the total. A type that isn't listed,
 * or missing deployment info, finds no entry and the form shows no note.
 */
const PAYMENT_NOTES = new Map([
  ['global', 'globalPayment'],
  ['cn', 'cnPayment'],
]);

/**
 * Runs in two steps. The form collects cycle and seats, and `proceed` sends them as an order. If
 * the answer has a QR code, it is kept in `session` and the code replaces the form; otherwise the
 * payment page opens in the browser and the form stays.
 */
export function CheckoutFlow({
  plan,
  orderType,
  billingCycle = 'monthly',
  seats = 1,
  currentUrl,
  deploymentInfo,
  onCheckoutCreated,
  onError,
  onCancel,
  onCheckStatus,
  t,
}: CheckoutFlowProps) {
  const locale = useLocale();
  const latest = useLatestOnly();
  const [loading, setLoading] = useState(false);
  const [cycle, setCycle] = useState(billingCycle);
  const [seatCount, setSeatCount] = useState(seats);
  const [session, setSession] = useState<CheckoutRecord>();
  const text = (key: string) => t(`settings.billing.checkout.${key}`);
  // For an upgrade the seat count still drives the displayed saving and total, but the request
  // leaves it out.
  const isNew = orderType === 'subscription';

  // `latest.start()` has to come before the request, so that the turn can tell afterwards whether
  // its answer is still wanted.
  const proceed = async () => {
    const turn = latest.start();
    setLoading(true);
    try {
      // Both return addresses are made by appending to `currentUrl`, which therefore must not
      // carry a query string of its own. A path of '/billing/return' ends as
      // '/billing/return?payment=success' or '/billing/return?payment=cancelled'.
      const created = await createCheckoutConnect(currentOrgSlug(), {
        order_type: orderType,
        plan_name: plan.name,
        billing_cycle: cycle,
        // The service knows the seats of an existing subscription.
        seats: isNew ? seatCount : undefined,
        success_url: `${currentUrl}?payment=success`,
        cancel_url: `${currentUrl}?payment=cancelled`,
      });
      // The user may have left the checkout meanwhile: no payment page opens then.
      if (!turn.accept()) return;
      // A QR code takes precedence: if the answer holds both, no browser opens. The address is
      // tried only without a code.
      if (created.qr_code_url) setSession(created);
      else if (created.session_url && !(await openPaymentPage(created.session_url))) {
        // Thrown inside the `try` on purpose of flow: the catch block below reports it like a
        // failed request, and `onCheckoutCreated` is skipped although the service has already
        // created the order.
        throw new Error(t('auth.loginPage.browserNotOpened'));
      }
      onCheckoutCreated(created);
    } catch (error) {
      // A failure is reported only while the turn is still wanted, so an abandoned checkout
      // doesn't put an error on the page that the user has moved on to.
      if (turn.wanted()) onError(getLocalizedErrorMessage(error, t, text('failed')));
    }
    // Runs after success and after a failure, but not after the early return for an abandoned
    // turn.
    setLoading(false);
  };

  // From here on the order is fixed and only its payment is open. Cancelling drops the session and
  // also leaves the checkout, so the user doesn't land on the form again.
  if (session) {
    return (
      <QRCodeCheckout
        checkoutSession={session}
        onCheckStatus={onCheckStatus}
        onCancel={() => {
          setSession(undefined);
          onCancel();
        }}
        t={t}
      />
    );
  }
  const note = PAYMENT_NOTES.get(deploymentInfo?.deployment_type ?? '');
  return (
    <Card title={text('orderSummary')}>
      <div className="flex flex-col gap-4">
        <p className="flex justify-between gap-4">
          <span className="text-muted-foreground">{text('plan')}</span>
          <span className="min-w-0 break-words font-medium">{plan.display_name}</span>
        </p>
        <BillingCycleSelector plan={plan} seats={seatCount} cycle={cycle} onCycleChange={setCycle} t={t} />
        <SeatSelector
          seats={seatCount}
          onSeatsChange={setSeatCount}
          plan={plan}
          cycle={cycle}
          isSubscription={isNew}
          t={t}
        />
        <p className="flex items-baseline justify-between gap-4 border-t pt-4">
          <span className="font-semibold">{text('total')}</span>
          <span className="font-semibold text-lg tabular-nums">
            {totalText(plan, cycle, seatCount, locale, t)}
          </span>
        </p>
        {note && <p className="text-muted-foreground">{text(note)}</p>}
        <div className="flex justify-end gap-2">
          <Button type="button" variant="outline" disabled={loading} onClick={onCancel}>
            {text('cancel')}
          </Button>
          <Button type="button" autoFocus loading={loading} onClick={proceed}>
            {text(loading ? 'processing' : 'proceedToPayment')}
          </Button>
        </div>
      </div>
    </Card>
  );
}

/** Gives whether the system's browser has opened it. */
async function openPaymentPage(address: string): Promise<boolean> {
  // An address that `webAddress` doesn't give back as a page is never handed to the system; the
  // caller gets false.
  const page = webAddress(address);
  if (!page) return false;
  // The `await` inside the `try` matters: without it a rejected `open` would escape the catch
  // block. This way a refused address and a failed opening both reach the caller as false, and it
  // has one case to handle.
  try {
    await open(page);
    return true;
  } catch (error) {
    console.error('Failed to open the payment page:', error);
    return false;
  }
}
