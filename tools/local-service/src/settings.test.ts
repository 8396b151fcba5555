// Personal and organisation settings: credentials, bundles, notifications, usage, plans and promotion codes.
import { BillingService } from '@corvantile/schema/billing';
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { NotificationService } from '@corvantile/schema/notification';
import { PromoCodeService } from '@corvantile/schema/promocode';
import { TokenUsageService } from '@corvantile/schema/token_usage';
import {
  UserAgentCredentialService,
  UserGitCredentialService,
  UserRepositoryProviderService,
} from '@corvantile/schema/user_credential';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { notify } from './records/notifications.ts';
import { TestClient } from './testing/test-client.ts';

/**
 * Exercises the settings services against one running local service, as an owner and as a plain
 * member of the same organisation. The store is shared and not reset, so the order of the billing
 * tests matters: the plan test ends with a cancelled subscription, the checkout test makes it
 * active again, and the tests on freezing and promotion codes build on that. Running one of them
 * alone may therefore give another result.
 */
const orgSlug = 'harbor-labs';
let service: LocalService;
let owner: TestClient;
let member: TestClient;
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
  member = await TestClient.signIn(service, 'lena@harbor.example');
});
afterAll(() => service.stop());

test('credentials merge and stay hidden, runtime variables are replaced and shown', async () => {
  const bundles = member.calls(EnvBundleService);
  const agentSlug = 'claude-code';
  const data = { ANTHROPIC_API_KEY: 'secret', ANTHROPIC_BASE_URL: 'https://models.example' };
  const credential = await bundles.createEnvBundle({ agentSlug, name: 'Mine', kind: 'credential', data });
  // The key is stored but left out of the values that come back, while the base URL may be shown.
  expect(credential.configuredValues).toEqual({ ANTHROPIC_BASE_URL: 'https://models.example' });
  const changed = await bundles.updateEnvBundle({
    id: credential.id,
    hasData: true,
    data: { ANTHROPIC_AUTH_TOKEN: 'other', ANTHROPIC_API_KEY: '' },
  });
  // The base URL was not part of the update and is still there, which shows the merge; the API key
  // is no longer configured. Sorting makes the check independent of the order of the fields.
  expect(changed.configuredFields.toSorted()).toEqual(['ANTHROPIC_AUTH_TOKEN', 'ANTHROPIC_BASE_URL']);

  const runtime = await bundles.createEnvBundle({
    agentSlug,
    name: 'Env',
    kind: 'runtime',
    data: { A: '1', B: '2' },
  });
  const replaced = await bundles.updateEnvBundle({ id: runtime.id, hasData: true, data: { B: '3' } });
  // A is gone because it was not sent again: for this kind, the update is the complete new set.
  expect(replaced.configuredValues).toEqual({ B: '3' });
  // Even the organisation's owner gets the answer for a bundle that does not exist, so the reply
  // does not reveal that the member has one.
  await expect(owner.calls(EnvBundleService).getEnvBundle({ id: runtime.id })).rejects.toThrow('not found');
});

test('an agent has one primary bundle of a kind, whichever service makes it so', async () => {
  const bundles = owner.calls(EnvBundleService);
  // Reads the list afresh at each call and always through EnvBundleService, so a change made by
  // the other service has to show up here.
  const primaries = async () => {
    const { items } = await bundles.listEnvBundles({ agentSlug: 'claude-code' });
    return items.filter(({ kindPrimary }) => kindPrimary).map(({ kind, name }) => `${kind} ${name}`);
  };
  expect(await primaries()).toEqual(['credential Team key', 'runtime Staging']);
  const profiles = owner.calls(UserAgentCredentialService);
  const { items } = await profiles.listAgentCredentialProfilesForAgent({ agentSlug: 'claude-code' });
  // Picks a profile that is not yet the default. The runtime bundle must stay primary afterwards,
  // since the rule holds for each kind separately.
  await profiles.setDefaultAgentCredentialProfile({ id: items.find(({ isDefault }) => !isDefault)!.id });
  expect(await primaries()).toEqual(['credential My own account', 'runtime Staging']);
});

test('deleting the default git credential leaves the runner’s own as the default', async () => {
  const credentials = member.calls(UserGitCredentialService);
  // The refused key must leave nothing behind, because items[0] below is taken to be the token
  // created next.
  await expect(
    credentials.createGitCredential({ name: 'Key', credentialType: 'ssh_key', privateKey: 'no key' }),
  ).rejects.toThrow('not an SSH private key');
  const { id } = await credentials.createGitCredential({ name: 'Token', credentialType: 'pat', pat: 'abc' });
  await credentials.setDefaultGitCredential({ credentialId: id });
  const { items, runnerLocalIsDefault } = await credentials.listGitCredentials({});
  // Exactly one side may be the default: choosing the stored credential switches the runner's own
  // off.
  expect([items[0]!.isDefault, runnerLocalIsDefault]).toEqual([true, false]);
  await credentials.deleteGitCredential({ id });
  // Nobody chose a new default after the deletion; the runner's own takes over by itself.
  expect((await credentials.listGitCredentials({})).runnerLocalIsDefault).toBe(true);
});

test('repositories of a connection come in pages, and a refused token says so', async () => {
  const providers = owner.calls(UserRepositoryProviderService);
  const { items } = await providers.listRepositoryProviders({});
  // Relies on the order of the sample data: the connection that works comes first, the one with
  // the refused token second.
  const [good, bad] = items as [(typeof items)[0], (typeof items)[0]];
  const first = await providers.listProviderRepositories({ id: good.id, page: 1, perPage: 20 });
  const second = await providers.listProviderRepositories({ id: good.id, page: 2, perPage: 20 });
  // Two pages of 20 add up to the total as long as the connection has at most 40 repositories;
  // more sample data would need a third page.
  expect(first.items.length + second.items.length).toBe(first.total);
  expect(await providers.testRepositoryProviderConnection({ id: good.id })).toMatchObject({ success: true });
  // A refused token is a normal answer with success false, not a failed call.
  expect(await providers.testRepositoryProviderConnection({ id: bad.id })).toMatchObject({ success: false });
});

test('a notification comes by the channels that its user has chosen, or not at all', async () => {
  // The stream is opened before anything is sent, so that no notification can slip by unseen.
  const events = await member.events(orgSlug);
  const preferences = member.calls(NotificationService);
  const { backend } = service;
  const { id } = backend.store
    .collection<{ id: bigint; username: string }>('users')
    .find(({ username }) => username === 'lena')!;
  const send = (title: string, entityId: string) =>
    notify(backend, 1n, [id], { source: 'terminal:osc', entityId, title, body: '' });
  await preferences.setPreference({
    orgSlug,
    source: 'terminal:osc',
    channels: { toast: true, browser: false },
  });
  // This preference is for a single entity and must win over the one for the whole source, which
  // would let the notification through.
  await preferences.setPreference({ orgSlug, source: 'terminal:osc', entityId: 'noisy', isMuted: true });
  // The muted one goes first on purpose. If it were delivered, it would be the next notification
  // on the stream and its title would fail the check, so no waiting for silence is needed.
  send('muted', 'noisy');
  send('wanted', 'calm');
  const { data } = await events.next(({ type }) => type === 'notification');
  expect(data).toMatchObject({ title: 'wanted', channels: { toast: true, browser: false } });
  // The preference for the entity is kept beside the one for the source and does not replace it.
  expect((await preferences.listPreferences({ orgSlug })).items).toHaveLength(2);
});

test('the sums of the usage dashboard agree, whatever it is divided by', async () => {
  const usage = owner.calls(TokenUsageService);
  // Wide enough to take in all the sample days, whenever the test runs.
  const range = { startTime: '2000-01-01T00:00:00.000Z', endTime: '2100-01-01T00:00:00.000Z' };
  for (const granularity of ['day', 'week', 'month']) {
    const { summary, timeSeries, byAgent, byUser, byModel } = await usage.getDashboard({
      orgSlug,
      ...range,
      granularity,
    });
    const sum = (rows: { inputTokens: bigint }[]) => rows.reduce((total, row) => total + row.inputTokens, 0n);
    // Each list divides the same records, so a record that was dropped or counted twice would make
    // its sum differ from the summary.
    for (const rows of [timeSeries, byAgent, byUser, byModel]) expect(sum(rows)).toBe(summary!.inputTokens);
    const periods = timeSeries.map(({ period }) => period);
    // The periods are ISO texts of equal length, so sorting them as text is sorting them by time.
    expect(periods).toEqual(periods.toSorted());
  }
  await expect(member.calls(TokenUsageService).getDashboard({ orgSlug })).rejects.toThrow('admin');
});

test('plans: seats, an upgrade, a way down that is too narrow, and the end', async () => {
  const billing = owner.calls(BillingService);
  const before = await billing.getSeatUsage({ orgSlug });
  const { seats } = await billing.purchaseSeats({ orgSlug, seats: 3 });
  // Compared with the count from before, so the test does not depend on how many seats the sample
  // data has.
  expect(seats?.totalSeats).toBe(before.totalSeats + 3);
  await expect(billing.purchaseSeats({ orgSlug, seats: 100 })).rejects.toThrow('at most 50');
  // The smaller plan is refused while the organisation is too large for it; nothing is removed on
  // its own.
  await expect(billing.updateSubscription({ orgSlug, planName: 'free' })).rejects.toThrow(
    'remove some first',
  );
  await expect(
    member.calls(BillingService).upgradeSubscription({ orgSlug, planName: 'business' }),
  ).rejects.toThrow('admin');
  expect((await billing.upgradeSubscription({ orgSlug, planName: 'business' })).plan?.name).toBe('business');

  await billing.requestCancelSubscription({ orgSlug, immediate: false });
  // A cancellation for the end of the period leaves the subscription active and merely marks it.
  expect(await billing.getOverview({ orgSlug })).toMatchObject({ status: 'active', cancelAtPeriodEnd: true });
  await billing.reactivateSubscription({ orgSlug });
  // Once reactivated, it is cancelled again, this time at once, and the status changes without
  // waiting for the period to end.
  await billing.requestCancelSubscription({ orgSlug, immediate: true });
  expect((await billing.getOverview({ orgSlug })).status).toBe('canceled');
});

test('a checkout counts once it is paid, and only once', async () => {
  const billing = owner.calls(BillingService);
  const order = { orgSlug, orderType: 'subscription', planName: 'team', billingCycle: 'yearly', seats: 9 };
  const { sessionUrl, orderNo } = await billing.createCheckout(order);
  // Nine seats at 240 make 2160, and the order stays pending until the payment page is answered.
  expect(await billing.getCheckoutStatus({ orgSlug, orderNo })).toMatchObject({
    status: 'pending',
    amount: 9 * 240,
  });
  const pay = (answer: string) =>
    fetch(sessionUrl, { method: 'POST', body: new URLSearchParams({ pay: answer }) });
  await pay('yes');
  // A later refusal must not undo the payment: the order has already been decided and stays
  // succeeded.
  await pay('no');
  expect((await billing.getCheckoutStatus({ orgSlug, orderNo })).status).toBe('succeeded');
  // The test before left the subscription cancelled, so active here is the effect of the payment.
  expect(await billing.getOverview({ orgSlug })).toMatchObject({ status: 'active', billingCycle: 'yearly' });
});

test('a frozen subscription comes back by paying, never by a change', async () => {
  const billing = owner.calls(BillingService);
  // The status is set through the control route. Checking its reply first makes sure that the
  // refusals below come from a subscription that is really frozen.
  const freeze = await fetch(`${service.address}/_control/subscriptions/${orgSlug}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: '{"status": "frozen"}',
  });
  expect(freeze.status).toBe(200);
  await expect(billing.purchaseSeats({ orgSlug, seats: 1 })).rejects.toThrow('frozen');
  await expect(billing.upgradeSubscription({ orgSlug, planName: 'business' })).rejects.toThrow('frozen');
  // Upgrading to this same plan was refused one step earlier; ordered through a checkout and paid,
  // it goes through.
  const { sessionUrl } = await billing.createCheckout({
    orgSlug,
    orderType: 'plan_upgrade',
    planName: 'business',
    successUrl: `${service.address}/billing/return?payment=success`,
  });
  const page = await fetch(sessionUrl, { method: 'POST', body: new URLSearchParams({ pay: 'yes' }) });
  expect(await page.text()).toContain('Go back to the application');
  expect(await billing.getOverview({ orgSlug })).toMatchObject({
    status: 'active',
    plan: { name: 'business' },
  });
});

test('an organisation may have no subscription', async () => {
  // The lack of a subscription is reported as an error, not as an overview with empty fields.
  await expect(owner.calls(BillingService).getOverview({ orgSlug: 'low-tide' })).rejects.toThrow(
    'Subscription not found',
  );
});

test.each([
  ['NOSUCH', 'promo_code_not_found'],
  ['LASTYEAR', 'promo_code_expired'],
  ['WITHDRAWN', 'promo_code_disabled'],
  ['FIRST100', 'promo_code_max_used'],
])('the promotion code %s is refused: %s', async (code, messageCode) => {
  const codes = owner.calls(PromoCodeService);
  // Checking and redeeming must agree on the reason. Both give it in an ordinary answer, so the
  // application can show a message for the code.
  expect(await codes.validatePromoCode({ orgSlug, code })).toMatchObject({ valid: false, messageCode });
  expect(await codes.redeemPromoCode({ orgSlug, code })).toMatchObject({ success: false, messageCode });
});

test('a good promotion code gives its months once, to the owner', async () => {
  const codes = owner.calls(PromoCodeService);
  const request = { orgSlug, code: 'HARBOR3' };
  // The member's attempt comes first and must not use up the code, or the owner's redemption below
  // would fail.
  expect((await member.calls(PromoCodeService).redeemPromoCode(request)).messageCode).toBe(
    'promo_code_not_owner',
  );
  const end = async () => (await owner.calls(BillingService).getOverview({ orgSlug })).currentPeriodEnd;
  const before = await end();
  expect((await codes.redeemPromoCode(request)).success).toBe(true);
  // Three calendar months in a row last at least 89 days, so the bound of 88 holds on whatever
  // date the test runs, while two months, at most 62 days, would fail.
  expect(Date.parse(await end()) - Date.parse(before)).toBeGreaterThan(88 * 86_400_000);
  expect((await codes.redeemPromoCode(request)).messageCode).toBe('promo_code_already_used');
});
