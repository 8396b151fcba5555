// @vitest-environment jsdom
import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { PodService } from '@corvantile/schema/pod';
import { RepositoryService } from '@corvantile/schema/repository';
import { RunnerService } from '@corvantile/schema/runner_api';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { toast } from 'sonner';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { loadLocaleMessages } from '@/lib/i18n/load-messages.ts';
import { IntlProvider } from '@/lib/i18n/translations.tsx';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { CreatePodModal, type CreatePodModalProps } from './CreatePodDialog.tsx';
import { usePodCreationStore } from './last-choices.ts';

const { createPod } = PodService.method;
const { listEnvBundles } = EnvBundleService.method;
/**
 * The tests find the controls by these English texts, so the messages must be loaded before a
 * dialog is rendered.
 */
const messages = await loadLocaleMessages('en');
// A whole dialog in a simulated page: slow on a busy machine.
vi.setConfig({ testTimeout: 30_000 });

let host: ScriptedHost;
// Gives each test a new window, an empty store and a full set of default answers. A test that
// needs something else answers the same method again, before the dialog asks for it.
beforeEach(async () => {
  host = await openScriptedWindow();
  // The store is a module's and outlives a test. `true` replaces its whole state instead of
  // merging into it, so no choice is left over from the test before.
  usePodCreationStore.setState(usePodCreationStore.getInitialState(), true);
  const agent = (slug: string, ...supportedModes: string[]) => ({ slug, name: slug, supportedModes });
  // The runner has to name both agents, because an agent that no runner has is not offered.
  host.answer(RunnerService.method.listRunners, {
    items: [{ id: 3n, nodeId: 'rack', status: 'online', availableAgents: ['talker', 'typer'] }],
  });
  host.answer(AgentService.method.listAgents, {
    builtinAgents: [agent('talker', 'acp'), agent('typer', 'pty')],
  });
  host.answer(RepositoryService.method.listRepositories, {
    items: [{ id: 5n, slug: 'web', name: 'web', defaultBranch: 'main' }],
  });
  // Differs from the user's own 5 below, so that a layer shows which of the two was used.
  host.answer(AgentService.method.getAgentConfigSchema, {
    fields: [{ name: 'turns', type: 'number', defaultJson: '3' }],
  });
  host.answer(UserAgentConfigService.method.getUserAgentConfig, { configValuesJson: '{"turns":5}' });
  // The name contains the agent's slug, which makes visible for whom the bundles were fetched. As
  // the primary one it is chosen without a click. Requests for other kinds get an empty list.
  host.answer(listEnvBundles, ({ kind, agentSlug }) => ({
    items: kind === 'credential' ? [{ id: 1n, name: `${agentSlug} key`, kind, kindPrimary: true }] : [],
  }));
  host.answer(createPod, { pod: { podKey: 'new' } });
});
afterEach(cleanup);

/**
 * Without a delay the simulated keys do not wait for a timer between them.
 */
const user = userEvent.setup({ delay: null });
const createButton = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Create Pod' });
/**
 * One array of lines for each creation request, so that the tests can check the order of the lines
 * as well.
 */
const layersSent = () => host.requests(createPod).map(({ agentfileLayer }) => agentfileLayer?.split('\n'));

/**
 * Resolves once the form is there. `show` renders the same tree with another `open`, which closes
 * or reopens the dialog without unmounting its parent. As `props` come last, they can replace the
 * callbacks.
 */
async function openDialog(props: Partial<CreatePodModalProps> = {}) {
  const onCreated = vi.fn();
  const onClose = vi.fn();
  const dialog = (open: boolean) => (
    <IntlProvider locale="en" messages={messages}>
      <CreatePodModal open={open} onClose={onClose} onCreated={onCreated} {...props} />
    </IntlProvider>
  );
  const { rerender } = render(dialog(true));
  await screen.findByText('Select Agent');
  return { onCreated, onClose, show: (open: boolean) => rerender(dialog(open)) };
}

/**
 * A string must match the option's whole accessible name; a pattern such as /rack/ may match a
 * part of it.
 */
async function choose(picker: string, option: string | RegExp) {
  await user.click(screen.getByRole('combobox', { name: picker }));
  await user.click(screen.getByRole('option', { name: option }));
}

it('sends the choices as an agentfile layer, and remembers them', async () => {
  const { onCreated, onClose } = await openDialog();
  await choose('Select Agent', 'talker');
  await user.type(screen.getByRole('textbox', { name: 'Initial Prompt' }), 'Go');
  await user.click(screen.getByRole('button', { name: 'Advanced Options' }));
  await choose('Select Repository', 'web');
  // The button stays disabled while the data of the chosen agent is loading, so a click before
  // this would do nothing.
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  await waitFor(() => expect(onClose).toHaveBeenCalled());

  // "talker" supports only acp, hence the MODE line, which is absent for "typer". The 5 is the
  // user's setting and wins over the schema's 3. The branch was not typed: it is the default of
  // the chosen repository.
  expect(layersSent()).toEqual([
    [
      'MODE acp',
      'USE_ENV_BUNDLE "talker key"',
      'PROMPT "Go"',
      'CONFIG turns = 5',
      'REPO "web"',
      'BRANCH "main"',
    ],
  ]);
  expect(host.requests(createPod)[0]).toMatchObject({ agentSlug: 'talker', orgSlug: 'acme' });
  expect(onCreated.mock.calls[0]?.[0]).toMatchObject({ pod_key: 'new' });
  // The prompt and the settings are not among the remembered choices, so an exact comparison is
  // needed here.
  expect(JSON.parse(localStorage.getItem('corvantile-pod-creation')!)).toEqual({
    state: {
      lastAgentSlug: 'talker',
      lastRepositoryId: 5,
      lastCredentialName: 'talker key',
      lastRuntimeBundleNames: [],
      lastBranchName: 'main',
    },
    version: 3,
  });
});

// The second value is the expected number of calls of `onCreated`: one for a created pod, none for
// a refusal.
it.each([
  ['created', 1],
  ['refused', 0],
])('leaves a dialog open that was opened after the one whose pod is %s', async (outcome, created) => {
  const shown = vi.spyOn(toast, 'error');
  // Holds the reply back, so that the dialog can be closed and opened again while the request is
  // under way.
  const reply = Promise.withResolvers<void>();
  host.answer(createPod, async () => {
    await reply.promise;
    if (outcome === 'refused') throw new Error('Every runner is full');
    return { pod: { podKey: 'new' } };
  });
  const { onCreated, onClose, show } = await openDialog();
  await choose('Select Agent', 'typer');
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  // From here on the open form is a new one, and the reply belongs to the form before it.
  show(false);
  show(true);
  await act(async () => reply.resolve());
  // Either outcome leaves exactly one trace: 1 + 0 for a created pod, 0 + 1 for a refusal, whose
  // error appears as a toast because its form is gone.
  await waitFor(() => expect(onCreated.mock.calls.length + shown.mock.calls.length).toBe(1));
  expect(onCreated).toHaveBeenCalledTimes(created);
  // The late reply must neither close the new form nor show its error there.
  expect(onClose).not.toHaveBeenCalled();
  expect(screen.queryByRole('alert')).toBeNull();
});

it("waits with the creation until the chosen agent's own credentials are there", async () => {
  await openDialog();
  await choose('Select Agent', 'talker');
  await waitFor(() => expect(createButton().disabled).toBe(false));
  // Set up only after the first agent's bundles have arrived, so that just the second agent's are
  // held back.
  const bundles = Promise.withResolvers<void>();
  host.answer(listEnvBundles, async ({ agentSlug }) => {
    await bundles.promise;
    return { items: [{ id: 2n, name: `${agentSlug} key`, kind: 'credential', kindPrimary: true }] };
  });
  await choose('Select Agent', 'typer');
  // Until the reply, only the first agent's "talker key" is known, and it must not be sent for
  // "typer".
  expect(createButton().disabled).toBe(true);
  bundles.resolve();
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  // The bundle is the first line here, as "typer" runs in a terminal and gets no MODE line.
  await waitFor(() => expect(layersSent()[0]?.[0]).toBe('USE_ENV_BUNDLE "typer key"'));
});

it('keeps a typed branch when the repositories are fetched again, and shows its error in source mode', async () => {
  await openDialog();
  await choose('Select Agent', 'typer');
  await user.click(screen.getByRole('button', { name: 'Advanced Options' }));
  await choose('Select Repository', 'web');
  const branch = screen.getByRole<HTMLInputElement>('textbox', { name: 'Branch' });
  await user.clear(branch);
  // The space makes the name invalid, which the second half of the test needs.
  await user.type(branch, 'my branch');
  // The answer has the default branch "main" again, which must not replace the typed text.
  await act(() => useRepositoryStore.getState().fetchRepositories());
  expect(branch.value).toBe('my branch');

  await user.click(screen.getByRole('switch', { name: 'Source Mode' }));
  // An invalid branch does not disable the button. The error appears on the click, and nothing is
  // sent.
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  expect(screen.getByRole('alert').textContent).toBe('Branch name contains invalid characters');
  expect(layersSent()).toEqual([]);
});

// The description has both a CRLF and a lone CR, followed by text that would read as a BRANCH line
// of its own. All of it has to stay inside the quoted prompt.
it("keeps a ticket's text on the line of the prompt, and everything after a refusal", async () => {
  const ticket = {
    id: 9,
    slug: 'WEB-9',
    title: 'Map',
    description: 'a\r\nBRANCH "evil"\rb',
    repositoryId: 5,
  };
  await openDialog({ ticketContext: ticket });
  host.refuse(createPod, {
    kind: 'http',
    status: 429,
    code: 'RESOURCE_EXHAUSTED',
    message: 'All runners are full',
  });
  await choose('Select Agent', 'typer');
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  expect((await screen.findByRole('alert')).textContent).toBe('All runners are full');

  // Nothing is entered again before the second click, so the layer below proves that the refusal
  // left the form as it was.
  host.answer(createPod, { pod: { podKey: 'new' } });
  await user.click(createButton());
  await waitFor(() => expect(layersSent()).toHaveLength(1));
  // Each kind of line break arrives as one escaped \n, and the quotes are escaped too. The
  // repository comes from the ticket's `repositoryId`, without a pick in the form.
  expect(layersSent()[0]).toEqual([
    'USE_ENV_BUNDLE "typer key"',
    'PROMPT "Work on ticket WEB-9: Map\\n\\nTicket Description:\\na\\nBRANCH \\"evil\\"\\nb"',
    'CONFIG turns = 5',
    'REPO "web"',
    'BRANCH "main"',
  ]);
  expect(host.requests(createPod)[0]?.ticketSlug).toBe('WEB-9');
});

// Each choice differs from what a new form would start with, such as 7 turns instead of 5, so a
// default cannot pass for a restored value.
it('restores the draft after the session has expired with the form open', async () => {
  // "Usual key" is the primary one, so "Other key" is only sent if the draft has kept it.
  host.answer(listEnvBundles, ({ kind }) => ({
    items: ['Usual key', 'Other key']
      .filter(() => kind === 'credential')
      .map((name, place) => ({ id: BigInt(place), name, kind, kindPrimary: place === 0 })),
  }));
  await openDialog();
  await choose('Select Agent', 'talker');
  await user.type(screen.getByRole('textbox', { name: 'Initial Prompt' }), 'Go');
  await user.click(screen.getByRole('button', { name: 'Advanced Options' }));
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await choose('API Credentials', 'Other key');
  await choose('Select Runner', /rack/);
  await user.clear(screen.getByRole('spinbutton'));
  await user.type(screen.getByRole('spinbutton'), '7');
  const session = getAuthManager().cache;
  const organization = session.currentOrganization;
  // The organization has to go while the form is still mounted, and come back before the next one
  // opens. This is the order of an expired session and a new sign-in.
  session.setCurrentOrganization(null);
  cleanup();
  session.setCurrentOrganization(organization);
  await openDialog();
  await waitFor(() => expect(createButton().disabled).toBe(false));
  await user.click(createButton());
  const layer = ['MODE acp', 'USE_ENV_BUNDLE "Other key"', 'PROMPT "Go"', 'CONFIG turns = 7'];
  await waitFor(() => expect(layersSent()[0]).toEqual(layer));
  expect(host.requests(createPod)[0]).toMatchObject({ agentSlug: 'talker', runnerId: 3n });
});

// With no runner the dialog offers to add one instead of showing the form.
it('offers to add the first runner, and shows the form once it is online', async () => {
  const { listRunners, createRunnerToken } = RunnerService.method;
  host.answer(listRunners, { items: [] });
  host.answer(createRunnerToken, { token: 'crt_first' });
  await openDialog();
  await user.click(screen.getByRole('button', { name: 'Add Runner' }));
  await user.click(screen.getByRole('button', { name: 'Generate Token' }));
  await screen.findByText('crt_first');

  // Replaces the empty list for the next fetch, as if the runner had just come online.
  host.answer(listRunners, { items: [{ id: 4n, status: 'online', availableAgents: ['typer'] }] });
  // As the runner's event does.
  await act(() => useRunnerStore.getState().fetchRunners());
  await waitFor(() => expect(host.requests(listRunners).length).toBeGreaterThan(2));
  // The dialog with the commands is still open.
  await user.click(screen.getByRole('button', { name: 'Done' }));
  const agents = screen.getByRole('combobox', { name: 'Select Agent' });
  // After the inner dialog closes, the focus must land on the form's first picker, so that
  // keyboard users can go on from there.
  await waitFor(() => expect(document.activeElement).toBe(agents));
  await choose('Select Agent', 'typer');
});
