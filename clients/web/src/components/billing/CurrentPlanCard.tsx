// The plan that the organisation is on, how its subscription stands, and what can be done with it.
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { PlanRecord } from '@/lib/billing/billing-client.ts';
import { isOver } from '@/lib/billing/plan-step.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { shortDate, statusLook } from './plan-looks.ts';

/**
 * `plan` is partial, so its fields may be missing. The title falls back from the display name to
 * the name and then to the word for the free plan. An empty `periodEnd` leaves out the date.
 */
export interface CurrentPlanCardProps {
  plan: Partial<PlanRecord>;
  status: string;
  billingCycle: string;
  periodEnd: string;
  cancelAtPeriodEnd: boolean;
  onChangePlan: () => void;
  onCancelPlan: () => void;
  onReactivate: () => void;
  /** A change to another plan is under way. */
  changing: boolean;
  reactivating: boolean;
  /** When it appears, the button that changes the plan has the focus. */
  takesFocus: boolean;
  t: Translator;
}

export function CurrentPlanCard(props: CurrentPlanCardProps) {
  const { plan, status, billingCycle, periodEnd, cancelAtPeriodEnd, t } = props;
  const text = (key: string) => t(`settings.billingPage.${key}`);
  // A missing price counts as 0. That hides the price line and makes `isPaid` false for the
  // buttons, so there is nothing to cancel or reactivate.
  const price = plan.price_per_seat_monthly ?? 0;
  const state = statusLook(status, t);
  // A subscription that is already over is no longer ending, even if the flag is still set.
  // Without the second test it could carry both states at once.
  const isEnding = cancelAtPeriodEnd && !isOver(status);
  // Picks the word before the date. 'frozen' gives 'expiredOn' and 'canceled' gives 'canceledOn';
  // a running subscription gives 'endsOn' if it is set to end and 'renews' otherwise. Where no
  // word is found, the date is left out with it.
  const dateName = isOver(status)
    ? { frozen: 'expiredOn', canceled: 'canceledOn' }[status]
    : isEnding
      ? 'endsOn'
      : 'renews';
  return (
    <Card title={text('currentPlan')}>
      <div className="flex flex-wrap items-start gap-x-4 gap-y-3">
        <div className="min-w-0 flex-1 basis-72">
          <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="min-w-0 break-words font-semibold text-lg">
              {plan.display_name || plan.name || text('plansDialog.free')}
            </span>
            <StateTag tone={state.tone}>{state.label}</StateTag>
            {isEnding && <StateTag tone="attention">{text('cancellingAtPeriodEnd')}</StateTag>}
          </p>
          <p className="text-muted-foreground">
            {text(billingCycle === 'yearly' ? 'yearlyBilling' : 'monthlyBilling')}
            {periodEnd && dateName && ` · ${text(dateName)} ${shortDate(periodEnd)}`}
          </p>
          {price > 0 && (
            <p className="mt-1 tabular-nums">{t('settings.billing.checkout.monthlyPrice', { price })}</p>
          )}
          {isOver(status) && <p className="mt-2 text-warning">{text(`${status}Message`)}</p>}
        </div>
        <div className="flex flex-wrap gap-2">
          <PlanButtons {...props} isPaid={price > 0} text={text} />
        </div>
      </div>
    </Card>
  );
}

/**
 * The card hands over all its props and adds what it has already worked out, so price and
 * translation prefix are decided in one place.
 */
interface PlanButtonsProps extends CurrentPlanCardProps {
  isPaid: boolean;
  text: (key: string) => string;
}

/**
 * For a subscription that is over there is at most one button, and only if the plan has a price.
 * Otherwise the button that changes the plan is there, joined on a paid plan by the one that
 * cancels or reactivates.
 */
function PlanButtons(props: PlanButtonsProps): ReactNode {
  const { plan, status, cancelAtPeriodEnd, changing, reactivating, takesFocus, isPaid, text } = props;
  // One flag sets the label, look and action of the shared button together, so they can't
  // disagree. With a price of 20 and the cancel flag set it reads 'reactivate' and calls
  // `onReactivate`.
  const isEnding = isPaid && cancelAtPeriodEnd;
  // It stays enabled meanwhile: the dialog gives the focus back to it.
  const spinner = changing && <Spinner size="sm" />;
  // Returning here keeps cancelling and reactivating away from an ended subscription. Choosing a
  // plan again goes through the same `onChangePlan` as a normal change.
  if (isOver(status)) {
    return (
      isPaid && (
        <Button type="button" size="sm" autoFocus={takesFocus} onClick={props.onChangePlan}>
          {spinner}
          {text('resubscribe')}
        </Button>
      )
    );
  }
  // While a reactivation runs, its label wins over the other two. On the second button, 'upgrade'
  // appears only for the plan named 'free'; other plans read 'changePlan'.
  return (
    <>
      {isPaid && (
        // One button for both states, so that it keeps the focus after a press by keyboard.
        <Button
          type="button"
          size="sm"
          variant={isEnding ? 'default' : 'ghost'}
          loading={reactivating}
          onClick={isEnding ? props.onReactivate : props.onCancelPlan}
        >
          {text(reactivating ? 'reactivating' : isEnding ? 'reactivate' : 'cancelPlan')}
        </Button>
      )}
      <Button type="button" size="sm" variant="outline" autoFocus={takesFocus} onClick={props.onChangePlan}>
        {spinner}
        {text(plan.name === 'free' ? 'upgrade' : 'changePlan')}
      </Button>
    </>
  );
}
