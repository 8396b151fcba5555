// The settings tab of an organisation's subscription: its plan, seats and usage, and everything that changes them.
import { CreditCard } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { LastingNotices } from '@/components/ui/PageNotices.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { BillingOverviewRecord } from '@/lib/billing/billing-client.ts';
import { seatsToKeep } from '@/lib/billing/checkout-price.ts';
import { isOver } from '@/lib/billing/plan-step.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { BillingCycleSwitch } from './BillingCycleSwitch.tsx';
import { BillingLoadingSkeleton } from './BillingLoadingSkeleton.tsx';
import { CancelSubscriptionDialog } from './CancelSubscriptionDialog.tsx';
import { CheckoutFlow } from './CheckoutFlow.tsx';
import { CurrentPlanCard } from './CurrentPlanCard.tsx';
import { PlansDialog } from './PlansDialog.tsx';
import { PromoCodeCard } from './PromoCodeCard.tsx';
import { SeatManagement } from './SeatManagement.tsx';
import { UsageCard } from './UsageCard.tsx';
import { useBillingSettings } from './use-billing-settings.ts';

/** A page of the service that sends people back to the application. */
const RETURN_PATH = '/billing/return';

/**
 * The slug serves as React key: when it changes, the old page is unmounted and a new one mounted.
 * State that the page's hooks keep in React, such as the `checking` flag of the banners, therefore
 * doesn't carry over to the next organisation.
 */
export default function BillingSettings({ t }: { t: Translator }) {
  const slug = useCurrentOrg()?.slug ?? '';
  // Another organisation gets a page of its own.
  return <BillingPage key={slug} orgSlug={slug} t={t} />;
}

interface BillingPageProps {
  orgSlug: string;
  t: Translator;
}

/**
 * Derived from the hook, so the components below can take its whole result as one prop, and a
 * field added there reaches them without a second declaration.
 */
type Billing = ReturnType<typeof useBillingSettings>;

/**
 * Picks one main view by precedence. A chosen plan shows the checkout even if there is a
 * subscription; next comes the subscription itself, then a skeleton while a paid order is still
 * loading, and last the invitation to choose a plan. Banners and the plans dialog sit beside that
 * choice, so they stay mounted when the main view changes.
 */
function BillingPage({ orgSlug, t }: BillingPageProps) {
  const billing = useBillingSettings(t);
  const { overview, plans, loading, loadError, selectedPlan, showPlansDialog, setShowPlansDialog } = billing;

  // The error takes the whole page only while there is no overview to show. If a later load fails,
  // the known subscription stays visible and `loadError` appears in the banners instead.
  if (!overview && loadError) {
    return (
      <Card>
        <ErrorState
          title={loadError}
          retryLabel={t('settings.billingPage.retry')}
          onRetry={billing.loadBillingData}
          retrying={loading}
        />
      </Card>
    );
  }
  // Limited to `loads` being 0. On later loads without an overview the code goes on to the full
  // page, so the banners and an open plans dialog are not torn down by a reload.
  if (!overview && loading && billing.loads === 0) return <BillingLoadingSkeleton />;
  return (
    <div className="flex flex-col gap-4">
      <Banners billing={billing} t={t} />
      {selectedPlan ? (
        <Checkout billing={billing} t={t} />
      ) : overview ? (
        <Subscription overview={overview} billing={billing} orgSlug={orgSlug} t={t} />
      ) : loading && billing.paymentMessage?.type === 'success' ? (
        // The order has just been paid: "no subscription" would be wrong.
        <BillingLoadingSkeleton />
      ) : (
        <Card>
          <EmptyState
            icon={<CreditCard strokeWidth={1.5} />}
            title={t('settings.billingPage.noSubscription')}
            description={t('settings.billingPage.choosePlan')}
            actions={
              <Button type="button" autoFocus={billing.hasOrdered} onClick={() => setShowPlansDialog(true)}>
                {billing.upgrading && <Spinner size="sm" />}
                {t('settings.billingPage.selectPlan')}
              </Button>
            }
          />
        </Card>
      )}
      {showPlansDialog && (
        <PlansDialog
          plans={plans}
          // A plan whose subscription has ended can be chosen again.
          currentPlanName={overview && !isOver(overview.status) ? overview.plan.name : undefined}
          onSelect={billing.handleSelectPlan}
          onClose={() => setShowPlansDialog(false)}
          onRetry={billing.loadBillingData}
          retrying={loading}
          loading={billing.upgrading}
          t={t}
        />
      )}
    </div>
  );
}

/**
 * Shows up to two notices. The first is shared by `error` and `loadError`, and `error` wins if
 * both are set. The second is about the payment and is held back while a plan is selected.
 */
function Banners({ billing, t }: { billing: Billing; t: Translator }) {
  const {
    error,
    loadError,
    dismissError,
    setError,
    selectedPlan,
    paymentMessage,
    setPaymentMessage,
    payment,
  } = billing;
  const [checking, setChecking] = useState(false);
  // Only a failure is handled here: it goes to the console and, as a readable text, to the page's
  // error notice. What a successful check finds out is not read from the call.
  const check = async () => {
    setChecking(true);
    try {
      await payment.check();
    } catch (failure) {
      console.error('Failed to check status:', failure);
      setError(getLocalizedErrorMessage(failure, t, t('settings.billingPage.failedToLoad')));
    }
    setChecking(false);
  };
  // Only a waiting payment offers the button that checks again. 'waiting' is also the one type
  // that isn't passed on as the notice's tone; it becomes 'info'.
  const isWaiting = paymentMessage?.type === 'waiting';
  return (
    <LastingNotices>
      <Notice onDismiss={dismissError}>{error || loadError}</Notice>
      {/* The message is about the last order, not about the one in the checkout. */}
      {paymentMessage && !selectedPlan && (
        <Notice
          tone={paymentMessage.type === 'waiting' ? 'info' : paymentMessage.type}
          onDismiss={() => setPaymentMessage(undefined)}
          actions={
            isWaiting && (
              <Button type="button" variant="link" loading={checking} onClick={check}>
                {t('settings.billing.checkout.checkPaymentStatus')}
              </Button>
            )
          }
        >
          {paymentMessage.text}
        </Notice>
      )}
    </LastingNotices>
  );
}

/**
 * Turns the page's state into an order. With an overview it is a 'plan_upgrade' whose seat count
 * comes from `seatsToKeep`; without one it is a 'subscription' that starts at 1 seat. Cancelling
 * clears the selected plan, which leads the page back to its other views.
 */
function Checkout({ billing, t }: { billing: Billing; t: Translator }): ReactNode {
  const { overview, selectedPlan, deploymentInfo, seatUsage, setSelectedPlan, setError, payment } = billing;
  // The page renders this only with a selected plan, but the type of `billing` leaves it optional.
  // The check narrows it for the props below.
  if (!selectedPlan) return null;
  // About the present plan, not the selected one. No overview or no price counts as 0 and so as
  // unpaid: a price of 20 gives true, a price of 0 gives false.
  const isPaidNow = (overview?.plan.price_per_seat_monthly ?? 0) > 0;
  return (
    <CheckoutFlow
      plan={selectedPlan}
      orderType={overview ? 'plan_upgrade' : 'subscription'}
      seats={overview ? seatsToKeep(seatUsage, isPaidNow) : 1}
      currentUrl={serviceAddress(RETURN_PATH)}
      deploymentInfo={deploymentInfo}
      onCheckoutCreated={billing.handleCheckoutComplete}
      onError={setError}
      onCancel={() => setSelectedPlan(undefined)}
      onCheckStatus={payment.check}
      t={t}
    />
  );
}

/**
 * The overview is a prop of its own, apart from `billing`, because there it may be absent. Here it
 * is required, so the component needs no check for it.
 */
interface SubscriptionProps extends BillingPageProps {
  overview: BillingOverviewRecord;
  billing: Billing;
}

/**
 * The cycle switch appears only for an active subscription with a price above 0. The cancel dialog
 * also needs a period end, since it names that date. SeatManagement gets `loads` as its version
 * and reports usage through `setSeatUsage`; the checkout reads `seatUsage` when it works out the
 * seats of an upgrade.
 */
function Subscription({ overview, billing, orgSlug, t }: SubscriptionProps) {
  const { plan, status, billing_cycle, current_period_end, cancel_at_period_end, usage } = overview;
  const { loadBillingData, showCancelDialog, setShowCancelDialog } = billing;
  return (
    <>
      <CurrentPlanCard
        plan={plan}
        status={status}
        billingCycle={billing_cycle}
        periodEnd={current_period_end}
        cancelAtPeriodEnd={cancel_at_period_end}
        onChangePlan={() => billing.setShowPlansDialog(true)}
        onCancelPlan={() => setShowCancelDialog(true)}
        onReactivate={billing.handleReactivateSubscription}
        changing={billing.upgrading}
        takesFocus={billing.hasOrdered}
        reactivating={billing.reactivating}
        t={t}
      />
      {status === 'active' && (plan.price_per_seat_monthly ?? 0) > 0 && (
        <BillingCycleSwitch
          currentCycle={billing_cycle}
          onCycleChanged={() => {
            // The success message is set before the reload starts, so it doesn't wait for the
            // service. The reload is what brings the new state into the overview; `void` marks
            // that nothing here waits for it. The effective date that the switch passes is not
            // used.
            billing.succeed('billing.cycleSwitch.success');
            void loadBillingData();
          }}
          onError={billing.setError}
          t={t}
        />
      )}
      <SeatManagement version={billing.loads} onUsage={billing.setSeatUsage} t={t} />
      <UsageCard usage={usage} t={t} />
      <PromoCodeCard orgSlug={orgSlug} onRedeemSuccess={loadBillingData} t={t} />
      {showCancelDialog && current_period_end && (
        <CancelSubscriptionDialog
          open
          onOpenChange={setShowCancelDialog}
          periodEnd={current_period_end}
          onCancelled={billing.handleCancelSubscription}
          t={t}
        />
      )}
    </>
  );
}
