// The state of the billing page and its actions.
import { useCallback, useEffect, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import {
  type CheckoutRecord,
  createSubscriptionConnect,
  getDeploymentInfoConnect,
  listPlansConnect,
  type PlanRecord,
  reactivateSubscriptionConnect,
  type SeatUsageRecord,
  updateSubscriptionConnect,
  upgradeSubscriptionConnect,
} from '@/lib/billing/billing-client.ts';
import { planStep } from '@/lib/billing/plan-step.ts';
import { readSubscription } from '@/lib/billing/read-subscription.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { usePayment } from './use-payment.ts';

export interface PaymentMessage {
  type: 'success' | 'error' | 'waiting';
  text: string;
}

/** Fetched again behind whatever the user is doing: an order that is being paid must not give way to an error. */
const BEHIND_THE_PAGE = { keepPreviousData: true, renewal: { onReturn: true } } as const;

export function useBillingSettings(t: Translator) {
  /** Counts the loads, so that the seats are fetched again with each of them. */
  const [loads, setLoads] = useState(0);
  /** Why the last load that an action has caused failed. */
  const [reloadError, setReloadError] = useState('');
  const [error, setError] = useState('');
  const [showPlansDialog, setShowPlansDialog] = useState(false);
  const [showCancelDialog, setShowCancelDialog] = useState(false);
  /** The plan that the checkout is open for. */
  const [selectedPlan, setSelectedPlan] = useState<PlanRecord>();
  /** The checkout shows the QR code of an order. */
  const [isScanning, setScanning] = useState(false);
  /** The checkout has replaced the button that led to it: the button gets the focus back. */
  const [hasOrdered, setHasOrdered] = useState(false);
  const [seatUsage, setSeatUsage] = useState<SeatUsageRecord>();
  const [upgrading, setUpgrading] = useState(false);
  const [reactivating, setReactivating] = useState(false);
  const [paymentMessage, setPaymentMessage] = useState<PaymentMessage>();

  const subscription = useAsyncData(() => readSubscription(currentOrgSlug()), [], {
    ...BEHIND_THE_PAGE,
    onSuccess: () => {
      setLoads((count) => count + 1);
      setReloadError('');
    },
    onError: (failure) => console.error('Failed to load the subscription:', failure),
  });
  const offer = useAsyncData(() => listPlansConnect(currentOrgSlug()), [], BEHIND_THE_PAGE);
  const deployment = useAsyncData(() => getDeploymentInfoConnect(currentOrgSlug()), [], BEHIND_THE_PAGE);
  const overview = subscription.data ?? undefined;
  const plans = offer.data;

  const loadErrorText = useCallback(
    (failure: Error | undefined) =>
      failure ? getLocalizedErrorMessage(failure, t, t('settings.billingPage.loadFailed')) : '',
    [t],
  );
  const { renew: renewSubscription } = subscription;
  const { renew: renewPlans } = offer;
  const { renew: renewDeployment } = deployment;
  /** Everything stays on show meanwhile. */
  const loadBillingData = useCallback(async () => {
    setError('');
    const [failure] = await Promise.all([renewSubscription(), renewPlans(), renewDeployment()]);
    setReloadError(loadErrorText(failure));
  }, [renewSubscription, renewPlans, renewDeployment, loadErrorText]);

  const succeed = useCallback(
    (key: string) => setPaymentMessage({ type: 'success', text: t(`settings.${key}`) }),
    [t],
  );

  const endPayment = useCallback(
    (result: 'paid' | 'failed') => {
      if (result === 'paid') {
        succeed('billingPage.paymentSuccess');
        void loadBillingData();
      } else {
        setPaymentMessage({ type: 'error', text: t('settings.billingPage.paymentCancelled') });
      }
    },
    [succeed, loadBillingData, t],
  );
  useReturnFromPayment(endPayment);
  const payment = usePayment(
    useCallback(
      (result) => {
        // The user may be preparing another order by now. It stays, unless it would pay a second time.
        if (result === 'paid' || isScanning) setSelectedPlan(undefined);
        endPayment(result);
      },
      [endPayment, isScanning],
    ),
  );

  /** Removes the message of the last successful change. That of an open order stays. */
  const clearSuccess = () =>
    setPaymentMessage((current) => (current?.type === 'waiting' ? current : undefined));

  /** Sends a change, then loads the subscription again. */
  const change = async (
    setBusy: (isBusy: boolean) => void,
    run: () => Promise<unknown>,
    texts: { failed: string; done?: string },
  ) => {
    setBusy(true);
    setError('');
    clearSuccess();
    try {
      await run();
      if (texts.done) succeed(`billingPage.${texts.done}`);
      await loadBillingData();
    } catch (failure) {
      setError(getLocalizedErrorMessage(failure, t, t(`settings.billingPage.${texts.failed}`)));
      // The service may have made the change, and only its answer was lost.
      void renewSubscription();
    }
    setBusy(false);
  };

  const dismissError = () => {
    setError('');
    setReloadError('');
  };

  const handleSelectPlan = async (planName: string) => {
    const plan = plans?.find(({ name }) => name === planName);
    if (!plan) return;
    setShowPlansDialog(false);
    const slug = currentOrgSlug();
    switch (planStep(plan, overview)) {
      case 'switch':
        return change(
          setUpgrading,
          () =>
            overview
              ? updateSubscriptionConnect(slug, planName)
              : createSubscriptionConnect(slug, planName, 'monthly'),
          { failed: 'selectPlanFailed' },
        );
      case 'upgrade':
        return change(setUpgrading, () => upgradeSubscriptionConnect(slug, planName), {
          done: 'upgradeSuccess',
          failed: 'upgradeFailed',
        });
      case 'checkout':
        setError('');
        setSelectedPlan(plan);
        setScanning(false);
        setHasOrdered(true);
    }
  };

  const handleCheckoutComplete = (session: CheckoutRecord) => {
    setError('');
    payment.begin(session);
    // A QR code stays until the order is paid or cancelled.
    setScanning(Boolean(session.qr_code_url));
    if (session.qr_code_url) return;
    setSelectedPlan(undefined);
    setPaymentMessage({ type: 'waiting', text: t('settings.billing.checkout.waitingForPayment') });
  };

  const handleCancelSubscription = () => {
    setShowCancelDialog(false);
    clearSuccess();
    void loadBillingData();
  };

  const handleReactivateSubscription = () =>
    change(setReactivating, () => reactivateSubscriptionConnect(currentOrgSlug()), {
      done: 'reactivateSuccess',
      failed: 'reactivateFailed',
    });

  return {
    overview,
    plans,
    deploymentInfo: deployment.data,
    loading: subscription.loading || offer.loading || deployment.loading,
    loads,
    loadError: subscription.isLoaded ? reloadError : loadErrorText(subscription.error),
    error,
    setError,
    dismissError,
    showPlansDialog,
    setShowPlansDialog,
    showCancelDialog,
    setShowCancelDialog,
    selectedPlan,
    setSelectedPlan,
    hasOrdered,
    seatUsage,
    setSeatUsage,
    upgrading,
    reactivating,
    paymentMessage,
    setPaymentMessage,
    succeed,
    payment,
    loadBillingData,
    handleSelectPlan,
    handleCheckoutComplete,
    handleCancelSubscription,
    handleReactivateSubscription,
  };
}

/** A payment provider may send the user back to this page with the result in the address. It is removed from there. */
function useReturnFromPayment(onReturn: (result: 'paid' | 'failed') => void): void {
  const router = useRouter();
  const path = usePathname();
  const query = useSearchParams();
  useEffect(() => {
    const result = query.get('payment');
    if (result !== 'success' && result !== 'cancelled') return;
    onReturn(result === 'success' ? 'paid' : 'failed');
    const rest = new URLSearchParams(query);
    rest.delete('payment');
    router.replace(rest.size > 0 ? `${path}?${rest}` : path);
  }, [query, path, router, onReturn]);
}
