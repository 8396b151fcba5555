// @vitest-environment jsdom
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { NotificationService } from '@corvantile/schema/notification';
import { UserGitCredentialService, UserRepositoryProviderService } from '@corvantile/schema/user_credential';
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TooltipProvider } from '@/components/ui/Tooltip.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { loadLocaleMessages } from '@/lib/i18n/load-messages.ts';
import { IntlProvider } from '@/lib/i18n/translations.tsx';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import AgentConfigPage from './agents/AgentConfigPage.tsx';
import AgentCredentialsSettings from './agents/AgentCredentialsSettings.tsx';
import GitSettingsContent from './git/GitSettingsContent.tsx';
import { ServerNotificationPreferences } from './notifications/ServerNotificationPreferences.tsx';

/**
 * Mounts whole settings tabs and drives them as a user would, with a scripted host in place of the
 * services. Each test scripts the answers by method, acts on the page, then checks what is shown
 * and which requests were made. A script can be replaced halfway, which plays a change made in
 * another window or a service that recovers. Answers that wait for a promise hold a request open,
 * so that the order of events is fixed and not a matter of timing.
 */
const { listGitCredentials, setDefaultGitCredential } = UserGitCredentialService.method;
const { listRepositoryProviders, testRepositoryProviderConnection, updateRepositoryProvider } =
  UserRepositoryProviderService.method;
const { listEnvBundles, updateEnvBundle, setPrimaryEnvBundle } = EnvBundleService.method;
const { listPreferences, setPreference } = NotificationService.method;
/**
 * The real English texts, loaded once for all tests. The queries below find elements by these
 * texts, so a changed wording can break a test.
 */
const messages = await loadLocaleMessages('en');

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // Several tests provoke failures that the code logs; the stub keeps them out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
// Without this, the page of an earlier test would stay in the document and be matched by the next
// one's queries.
afterEach(cleanup);

/**
 * No pause between keystrokes, so typing doesn't depend on timers.
 */
const user = userEvent.setup({ delay: null });
/**
 * Returns what `render` returns, so a test can unmount the page itself.
 */
const show = (page: ReactNode) =>
  render(
    <IntlProvider locale="en" messages={messages}>
      <TooltipProvider>{page}</TooltipProvider>
    </IntlProvider>,
  );
const unavailable = { kind: 'http', status: 503, code: 'unavailable', message: 'down' } as const;

it('makes the runner’s own git configuration the default, and shows no details of a failed connection test', async () => {
  // Shared by the two answers below: once the default is set, a repeated fetch of the list reports
  // the new state, as a real service would.
  let isDefault = true;
  host.answer(listRepositoryProviders, { items: [{ id: 4n, name: 'Ours', isActive: true }] });
  host.answer(listGitCredentials, () => ({
    items: [{ id: 2n, name: 'Work', credentialType: 'pat', isDefault }],
    runnerLocalIsDefault: !isDefault,
  }));
  host.answer(setDefaultGitCredential, () => {
    isDefault = false;
    return { isRunnerLocal: true };
  });
  host.answer(testRepositoryProviderConnection, { success: false, message: 'token glpat-7 is void' });
  show(<GitSettingsContent />);
  const runner = await screen.findByRole('button', { name: /Runner Local/ });
  expect(runner.getAttribute('aria-pressed')).toBe('false');
  await user.click(runner);
  await waitFor(() => expect(runner.getAttribute('aria-pressed')).toBe('true'));
  // The runner's own configuration has no credential id, so the field must be left out.
  expect(host.requests(setDefaultGitCredential)[0]?.credentialId).toBeUndefined();

  await user.click(screen.getByRole('button', { name: 'Test Connection' }));
  await screen.findByText('Connection failed');
  // The service's message quoted a token. The page may show only its own general text.
  expect(screen.queryByText(/glpat/)).toBeNull();
});

it('sends only the changed fields of a git connection: another window may have switched it off meanwhile', async () => {
  const provider = { id: 4n, name: 'Ours', baseUrl: 'https://git.example', isActive: true };
  host.answer(listRepositoryProviders, { items: [provider] });
  host.answer(listGitCredentials, { runnerLocalIsDefault: true });
  // The answer has the connection switched off although the form was opened with it on: that is
  // the other window's change.
  host.answer(updateRepositoryProvider, { ...provider, name: 'Ours too', isActive: false });
  show(<GitSettingsContent />);
  await user.click(await screen.findByRole('button', { name: 'Edit' }));
  await user.type(screen.getByDisplayValue('Ours'), ' too');
  await user.click(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const [sent] = host.requests(updateRepositoryProvider);
  // Only the name was edited. A sent `isActive: true` would have switched the connection on again.
  expect([sent?.name, sent?.baseUrl, sent?.isActive]).toEqual(['Ours too', undefined, undefined]);
});

it('tells a failed load from an empty list, and offers another attempt', async () => {
  // One refused list is enough to fail the whole load, even though the other one is answered.
  host.refuse(listGitCredentials, unavailable);
  host.answer(listRepositoryProviders, {});
  show(<GitSettingsContent />);
  await screen.findByText('Failed to load Git settings');
  host.answer(listGitCredentials, { runnerLocalIsDefault: true });
  await user.click(screen.getByRole('button', { name: 'Try again' }));
  // The text for an empty list may appear only now, after a load that succeeded.
  await screen.findByText(/No credentials configured/);
});

it.each([
  ['one retry', () => user.click(screen.getByRole('button', { name: 'Try again' }))],
  ['the connection back', async () => reconnectRegistry.execute()],
])('loads all parts of an agent’s page with %s', async (_, recover) => {
  const { listAgents, getAgentConfigSchema } = AgentService.method;
  const { getUserAgentConfig } = UserAgentConfigService.method;
  const methods = [listAgents, getAgentConfigSchema, getUserAgentConfig, listEnvBundles];
  // Every part of the page fails at first, so a recovery that forgets one of them leaves the page
  // incomplete.
  for (const method of methods) host.refuse(method, unavailable);
  show(<AgentConfigPage agentSlug="aider" />);
  // This query fails on more than one match, so it also proves that the parts share a single retry
  // button.
  await screen.findByRole('button', { name: 'Try again' });
  host.answer(listAgents, { builtinAgents: [{ slug: 'aider', name: 'Aider' }] });
  host.answer(getAgentConfigSchema, {});
  host.answer(getUserAgentConfig, {});
  host.answer(listEnvBundles, {});
  await recover();
  await screen.findByText('Aider');
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull());
  await screen.findByText('Runtime Env Variables');
  // One request for the credentials, and one for the runtime bundles.
  expect(host.requests(listEnvBundles)).toHaveLength(2);
});

it('keeps the form of a profile while the list behind it is fetched again, after Escape and a refusal', async () => {
  const fields = { agentSlug: 'claude-code', kind: 'credential', configuredFields: ['ANTHROPIC_AUTH_TOKEN'] };
  // The ids are 0n and 1n. The edited profile has 0n, which is falsy, so code that tests an id for
  // truth would fail here.
  const profiles = ['Home', 'Work'].map((name, index) => ({ ...fields, id: BigInt(index), name }));
  host.answer(AgentService.method.listAgents, {
    builtinAgents: [{ slug: 'claude-code', name: 'Claude Code' }],
  });
  host.answer(listEnvBundles, { items: profiles });
  show(<AgentCredentialsSettings />);
  const home = await screen.findByRole('listitem', { name: 'Home' });

  // Holds back the second fetch of the list until the form is open and has been typed in.
  const reloaded = Promise.withResolvers<void>();
  host.answer(setPrimaryEnvBundle, {});
  host.answer(listEnvBundles, async () => {
    await reloaded.promise;
    return { items: profiles.map((profile, index) => ({ ...profile, kindPrimary: index === 0 })) };
  });
  await user.click(within(home).getByRole('button', { name: 'Set as default' }));
  // The list is still on hold, so this mark comes from the accepted choice and not from a fetch.
  await within(home).findByText('Default');
  await user.click(within(home).getByRole('button', { name: 'Edit' }));
  const name = screen.getByRole<HTMLInputElement>('textbox', { name: 'Profile Name' });
  await user.type(name, ' office');
  // Now the list behind the open form is replaced. The form must not be reset by it.
  reloaded.resolve();
  // With unsaved input, Escape leads to a question instead of closing the form.
  await user.keyboard('{Escape}');
  await user.click(await screen.findByRole('button', { name: 'Keep editing' }));
  host.refuse(updateEnvBundle, unavailable);
  await user.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText('Failed to save profile');
  // The typed name has outlived the new list, Escape and the refused save.
  expect(name.value).toBe('Home office');

  host.answer(updateEnvBundle, { ...profiles[0], name: 'Home office' });
  await user.click(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const sent = { id: 0n, name: 'Home office', hasData: false, data: {} };
  // Save was pressed twice, but one request is expected: the refused attempt isn't in this list.
  // No secret was touched, so `data` is empty.
  expect(host.requests(updateEnvBundle)).toMatchObject([sent]);
});

it('restores a half-typed secret after the user went to another screen, and deletes nothing that was added since', async () => {
  const profile = {
    id: 3n,
    name: 'Home',
    agentSlug: 'aider',
    kind: 'credential',
    configuredFields: ['PROXY'],
  };
  host.answer(AgentService.method.listAgents, { builtinAgents: [{ slug: 'aider', name: 'Aider' }] });
  host.answer(listEnvBundles, { items: [profile] });
  // Wrapped once and mounted twice, so both visits are to the same screen.
  const Page = asScreen(AgentCredentialsSettings);
  // A function, because the second visit creates a new input element.
  const secret = () => screen.getByLabelText<HTMLInputElement>('OpenAI API Key');
  const edit = async () => {
    const page = show(<Page />);
    const row = within(await screen.findByRole('listitem', { name: 'Home' }));
    await user.click(row.getByRole('button', { name: 'Edit' }));
    return page;
  };
  const left = await edit();
  await user.type(secret(), 'sk-half');
  left.unmount();
  // The draft comes back below, but a secret must not be written to localStorage on the way.
  expect(JSON.stringify({ ...localStorage })).not.toContain('sk-half');

  // REGION was added while the user was away; the draft was begun when only PROXY existed.
  host.answer(listEnvBundles, { items: [{ ...profile, configuredFields: ['PROXY', 'REGION'] }] });
  await edit();
  expect(secret().value).toBe('sk-half');
  await user.type(secret(), '-whole');
  host.answer(updateEnvBundle, profile);
  await user.click(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(host.requests(updateEnvBundle)).toHaveLength(1));
  // The second typing continues the restored text. Neither PROXY nor REGION is mentioned, as a
  // stale draft could otherwise delete the new field.
  expect(host.requests(updateEnvBundle)[0]?.data).toEqual({ OPENAI_API_KEY: 'sk-half-whole' });
});

it('keeps the last of two choices, whichever answer is slow', async () => {
  const profiles = ['Home', 'Work'].map((name, index) => ({
    id: BigInt(index + 1),
    name,
    agentSlug: 'aider',
    kind: 'credential',
    kindPrimary: index === 0,
  }));
  host.answer(AgentService.method.listAgents, { builtinAgents: [{ slug: 'aider', name: 'Aider' }] });
  host.answer(listEnvBundles, { items: profiles });
  // Keeps the first choice unanswered while the second one is made.
  const slow = Promise.withResolvers<void>();
  host.answer(setPrimaryEnvBundle, async () => {
    await slow.promise;
    return {};
  });
  host.answer(updateEnvBundle, profiles[1]!);
  show(<AgentCredentialsSettings />);
  const choose = async (name: string) => {
    const row = within(await screen.findByRole('listitem', { name }));
    await user.click(row.getByRole('button', { name: 'Set as default' }));
  };
  await choose('Work');
  await choose("Use agent's default auth");
  slow.resolve();
  // The second choice must take the mark from Work (2n), which got it by the first choice, and not
  // from Home (1n), the default when the page was loaded.
  await waitFor(() => expect(host.requests(updateEnvBundle)).toMatchObject([{ id: 2n, kindPrimary: false }]));
});

it('sends the choices for a source one after the other, and rolls back a refused one', async () => {
  host.answer(listPreferences, {});
  const first = Promise.withResolvers<void>();
  host.answer(setPreference, async ({ source, isMuted, channels }) => {
    // Only the muting request waits; later ones are answered at once.
    if (isMuted) await first.promise;
    return { source, isMuted, channels };
  });
  show(<ServerNotificationPreferences />);
  const mentions = await screen.findByRole('switch', { name: '@Mentions' });
  const isOn = () => mentions.getAttribute('data-state') === 'checked';
  await user.click(mentions);
  // The switch has moved although the request is still open.
  expect(isOn()).toBe(false);
  await user.click(mentions);
  // The channel switches exist only while the source is on, so it has to be switched on again
  // before this click.
  await user.click(screen.getByRole('switch', { name: '@Mentions: Browser' }));
  // Both later moves wait behind the open request.
  expect(host.requests(setPreference)).toHaveLength(1);
  first.resolve();
  // The two waiting moves go out together as one request: no longer muted, toast untouched,
  // browser off.
  await waitFor(() => expect(host.requests(setPreference)).toHaveLength(2));
  const sent = { orgSlug: 'acme', source: 'channel:mention', channels: { toast: true, browser: false } };
  expect(host.requests(setPreference)[1]).toMatchObject({ ...sent, isMuted: false });

  host.refuse(setPreference, unavailable);
  await user.click(mentions);
  // The refused click had turned the source off; the rollback returns it to the last saved state,
  // on.
  await waitFor(() => expect(isOn()).toBe(true));
});

it('sends only the moved switch of a source: another machine may have muted it since', async () => {
  host.answer(listPreferences, {});
  show(<ServerNotificationPreferences />);
  const browser = await screen.findByRole('switch', { name: '@Mentions: Browser' });
  const muted = { source: 'channel:mention', isMuted: true, channels: { toast: false, browser: true } };
  // Replaced after the page was loaded, so the page still shows the source as on and knows nothing
  // of the muting.
  host.answer(listPreferences, { items: [muted] });
  host.answer(setPreference, ({ source, isMuted, channels }) => ({ source, isMuted, channels }));
  await user.click(browser);
  await waitFor(() => expect(host.requests(setPreference)).toHaveLength(1));
  // The list is read again before saving. `isMuted: true` and `toast: false` come from that newer
  // row, and only `browser: false` from the click.
  expect(host.requests(setPreference)[0]).toMatchObject({
    ...muted,
    channels: { toast: false, browser: false },
  });
});
