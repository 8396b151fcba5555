// @vitest-environment jsdom
import { BillingService } from '@corvantile/schema/billing';
import { PromoCodeService } from '@corvantile/schema/promocode';
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import BillingSettings from './BillingSettings.tsx';

const method = BillingService.method;
/**
 * With an empty catalog a text comes out as its own key, so the tests look for keys and don't
 * depend on any wording.
 */
const t = createTranslator({});
const text = (key: string) => `settings.billingPage.${key}`;

let host: ScriptedHost;
let opened: string[];
// Each test starts with a fresh host and an active team plan. A test that needs something else
// sets its own answer or refusal for the method, which takes the place of the one given here.
beforeEach(async () => {
  host = await openScriptedWindow();
  opened = [];
  // Addresses that the page wants to open outside are collected here, so a test can check them
  // without a browser.
  host.handle('shellOpen', (address: string) => void opened.push(address));
  const team = {
    id: 2n,
    name: 'team',
    displayName: 'Team',
    pricePerSeatMonthly: 24,
    pricePerSeatYearly: 240,
  };
  host.answer(method.listPlans, { items: [team] });
  host.answer(method.getDeploymentInfo, { deploymentType: 'global' });
  host.answer(method.getSeatUsage, { totalSeats: 12, usedSeats: 7, maxSeats: 50 });
  host.answer(method.getOverview, { plan: team, status: 'active', billingCycle: 'monthly' });
  // The tests provoke failures that the components log; silencing the log keeps the test output
  // readable.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * Makes the router's current query readable, since a MemoryRouter doesn't change the address of
 * the window.
 */
function Address() {
  return <output data-testid="address">{useLocation().search}</output>;
}
const open = (query = '') =>
  render(
    <MemoryRouter initialEntries={[`/acme/settings${query}`]}>
      <BillingSettings t={t} />
      <Address />
    </MemoryRouter>,
  );
/**
 * findByRole waits for the button, so pressing also waits for the load or the dialog that brings
 * it.
 */
const press = async (name: string | RegExp) => userEvent.click(await screen.findByRole('button', { name }));

it('offers a plan only when the service says that there is no subscription', async () => {
  // A 503 says nothing about the subscription, so the page must show the error and no offer. Only
  // the 404 below means that there is none.
  host.refuse(method.getOverview, { kind: 'http', status: 503, code: 'unavailable', message: 'away' });
  open();
  await screen.findByText('away');
  expect(screen.queryByText(text('noSubscription'))).toBeNull();
  host.refuse(method.getOverview, {
    kind: 'http',
    status: 404,
    code: 'not_found',
    message: 'Subscription not found',
  });
  await press(text('retry'));
  await screen.findByText(text('noSubscription'));
});

it('shows the plan that was paid for outside as soon as the user is back', async () => {
  host.refuse(method.getOverview, { kind: 'http', status: 404, message: 'Subscription not found' });
  host.answer(method.createCheckout, { orderNo: 'CV-1', sessionUrl: 'https://pay.example/CV-1' });
  // The answer reads this variable on each request, so assigning to it changes what the next check
  // sees.
  let status = 'pending';
  host.answer(method.getCheckoutStatus, () => ({ status }));
  open();
  await press(text('selectPlan'));
  await press(text('plansDialog.select'));
  await press('settings.billing.checkout.proceedToPayment');
  await waitFor(() => expect(opened).toEqual(['https://pay.example/CV-1']));
  expect(host.requests(method.createCheckout)[0]).toMatchObject({ orderType: 'subscription', seats: 1 });

  // Focus on the window stands for the user's return. act lets the requests and state changes it
  // sets off settle before the test goes on.
  const back = () => act(async () => void window.dispatchEvent(new Event('focus')));
  await back();
  expect(screen.queryByText(text('paymentSuccess'))).toBeNull();
  status = 'succeeded';
  // Has to be in place before the next return, because the paid order makes the page load the
  // subscription again at once.
  host.answer(method.getOverview, { plan: { name: 'team', displayName: 'Team' }, status: 'active' });
  await back();
  await screen.findByText(text('paymentSuccess'));
  await screen.findByText('Team');
  await back();
  // Three returns but two checks: the first finds the order pending, the second finds it paid, and
  // the third has no open order left to ask about.
  expect(host.requests(method.getCheckoutStatus)).toHaveLength(2);
});

it('renews the plan when the user comes back, and keeps an order that is being paid when that fails', async () => {
  host.refuse(method.getOverview, { kind: 'http', status: 404, message: 'Subscription not found' });
  host.answer(method.createCheckout, { orderNo: 'CV-2', qrCodeUrl: 'https://pay.example/CV-2.svg' });
  host.answer(method.getCheckoutStatus, { status: 'pending' });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  open();
  await press(text('selectPlan'));
  await press(text('plansDialog.select'));
  await press('settings.billing.checkout.proceedToPayment');
  // The only image is the QR code. Keeping the element itself lets isConnected prove that it was
  // never unmounted, which finding an equal one later wouldn't.
  const picture = await screen.findByRole('img');
  const back = () => act(async () => void window.dispatchEvent(new Event('focus')));
  host.refuse(method.getOverview, { kind: 'http', status: 503, message: 'away' });
  await back();
  expect(picture.isConnected).toBe(true);
  expect(screen.queryByText('away')).toBeNull();

  await press('settings.billing.checkout.cancel');
  // No button is pressed after this: the return alone has to bring the plan onto the page.
  host.answer(method.getOverview, { plan: { name: 'team', displayName: 'Team' }, status: 'active' });
  await back();
  await screen.findByText('Team');
});

it('keeps the plan on show when it can’t be read again, and says so', async () => {
  open('?tab=billing&payment=success');
  await screen.findByText(text('paymentSuccess'));
  await screen.findByText('Team');
  // Only the payment parameter is taken out of the address. The tab stays, and a reload wouldn't
  // announce the payment again.
  expect(screen.getByTestId('address').textContent).toBe('?tab=billing');
  // The change itself succeeds and only the reload after it fails. The error, the old plan and the
  // success message must therefore all be on show together.
  host.refuse(method.getOverview, { kind: 'http', status: 500, message: 'broken' });
  host.answer(method.changeBillingCycle, { nextCycle: 'yearly' });
  await press(/cycleSwitch.yearly/);
  await press('settings.billing.cycleSwitch.confirm');
  await screen.findByText('broken');
  screen.getByText('Team');
  screen.getByText('settings.billing.cycleSwitch.success');
});

it('sells no seats twice when the answer to the first purchase is lost', async () => {
  // Plays the service's own count, so the test can tell seats that were really sold from requests
  // that were merely sent.
  let totalSeats = 12;
  host.answer(method.getSeatUsage, () => ({ totalSeats, usedSeats: 7, maxSeats: 50, canAddSeats: true }));
  const away = { kind: 'http', status: 503, message: 'away' } as const;
  host.refuse(method.purchaseSeats, away);
  open();
  await press('settings.billing.seats.addSeats');
  await press('settings.billing.seats.proceedToPurchase');
  await screen.findByText('away');

  // The seat is sold, 12 becoming 13, and then the answer is lost. To the page this looks just
  // like the first refusal, where nothing was sold.
  host.answer(method.purchaseSeats, () => {
    totalSeats += 1;
    throw serviceErrorToError(away);
  });
  await press('settings.billing.seats.proceedToPurchase');
  await screen.findByText('away');
  // The third press must discover the seat already bought. Another purchase would raise the total
  // to 14.
  await press('settings.billing.seats.proceedToPurchase');
  await screen.findByText('7 / 13');
  expect(totalSeats).toBe(13);
  await screen.findByRole('button', { name: 'settings.billing.seats.addSeats' });
});

it('cancels at the end of what is paid for, unless something else was chosen', async () => {
  host.answer(method.getOverview, {
    plan: { name: 'team', pricePerSeatMonthly: 24 },
    status: 'active',
    currentPeriodEnd: '2030-01-21T00:00:00Z',
  });
  host.answer(method.requestCancelSubscription, {});
  open();
  await press(text('cancelPlan'));
  await press('settings.billing.cancel.confirmCancel');
  // The dialog must be gone before it is opened again, or the next press could meet the old one.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  await press(text('cancelPlan'));
  await userEvent.click(screen.getByRole('radio', { name: /cancel.immediate/ }));
  await press('settings.billing.cancel.confirmCancel');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // The first cancellation leaves the choice untouched and asks for the end of the period; the
  // second one picks the immediate end.
  expect(host.requests(method.requestCancelSubscription).map(({ immediate }) => immediate)).toEqual([
    false,
    true,
  ]);
});

it('looks a promotion code up in capitals before it redeems it', async () => {
  const { validatePromoCode, redeemPromoCode } = PromoCodeService.method;
  // Only the exact capitals are valid. The reason 'new_reason' has no text in the catalog, so the
  // general 'invalid' has to appear.
  host.answer(validatePromoCode, ({ code }) => ({ valid: code === 'HARBOR3', messageCode: 'new_reason' }));
  host.answer(redeemPromoCode, { success: true });
  open();
  const field = await screen.findByRole('textbox', { name: text('promoCode.title') });
  // The first Enter meets a field with just a space and sends nothing. The space stays, so the
  // next lookup carries ' HARBOR'.
  await userEvent.type(field, ' {Enter}harbor{Enter}');
  await screen.findByText(text('promoCode.invalid'));
  await userEvent.clear(field);
  // What is typed in the middle stays where the caret is.
  await userEvent.type(field, 'hbor3{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}ar{Enter}');
  await screen.findByText(text('promoCode.valid'));
  expect(host.requests(redeemPromoCode)).toEqual([]);
  await userEvent.type(field, '{Enter}');
  await waitFor(() => expect(field).toHaveProperty('value', ''));
  expect(host.requests(redeemPromoCode)[0]).toMatchObject({ orgSlug: 'acme', code: 'HARBOR3' });
  // Two lookups in all: neither the blank submit nor the Enter that redeemed the code caused one.
  expect(host.requests(validatePromoCode).map(({ code }) => code)).toEqual([' HARBOR', 'HARBOR3']);
});
