// Orders that are being paid outside of the application. Their status is fetched when the user comes back to the window.
import { useCallback, useState } from 'react';
import { type CheckoutRecord, getCheckoutStatusConnect } from '@/lib/billing/billing-client.ts';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

export type PaymentResult = 'paid' | 'failed' | 'open';

const NO_ORDERS: readonly string[] = [];

function resultOf(statuses: readonly string[]): PaymentResult {
  if (statuses.includes('succeeded')) return 'paid';
  return statuses.every((status) => status === 'failed' || status === 'expired') ? 'failed' : 'open';
}

export interface Payment {
  isOpen: boolean;
  begin: (order: CheckoutRecord) => void;
  /** Fetches the status now. Rejects when that fails. */
  check: () => Promise<void>;
}

/** `onResult` is called once for all open orders: a user who tried twice pays once. */
export function usePayment(onResult: (result: 'paid' | 'failed') => void): Payment {
  const latest = useLatestOnly();
  const [orders, setOrders] = useState(NO_ORDERS);

  const check = useCallback(async () => {
    if (orders.length === 0) return;
    const turn = latest.start();
    const replies = await Promise.all(
      orders.map((orderNo) => getCheckoutStatusConnect(currentOrgSlug(), orderNo)),
    );
    const result = resultOf(replies.map(({ status }) => status));
    if (!turn.accept() || result === 'open') return;
    setOrders(NO_ORDERS);
    onResult(result);
  }, [orders, onResult, latest]);

  const isOpen = orders.length > 0;
  useRenewal(
    () => check().catch((error: unknown) => console.error('Failed to check status:', error)),
    isOpen ? { onReturn: true } : undefined,
  );

  const begin = useCallback(({ order_no }: CheckoutRecord) => {
    setOrders((current) => [...current, order_no]);
  }, []);
  return { isOpen, begin, check };
}
