// @vitest-environment jsdom
import { ApiKeyService } from '@corvantile/schema/apikey';
import { InvitationService } from '@corvantile/schema/invitation';
import { OrgService } from '@corvantile/schema/org';
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { createTranslator, type Translator } from '@/lib/i18n/translations.tsx';
import { forgetOrganization } from '@/lib/organization/deleted-organization.ts';
import { readCurrentOrg, useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import APIKeysSettings from './api-keys/APIKeysSettings.tsx';
import { apiKeyState } from './api-keys/api-key-state.ts';
import MembersSettings from './members/MembersSettings.tsx';

/**
 * Runs the members tab, the API key tab and two helpers beside them in jsdom, against a scripted
 * service. A test first sets what a method answers or refuses, opens a tab, acts through visible
 * names, and then checks the screen or the requests that the host has recorded. Replacing an
 * answer halfway plays a change made by somebody else; a promise named `slow` holds an answer back
 * until the test lets it go. Translator and host are made anew for each test, and switches of
 * organisation go through the shared auth store.
 */
const { listMembers, removeMember } = OrgService.method;
const { listInvitations, createInvitation } = InvitationService.method;
const { listApiKeys, createApiKey, updateApiKey } = ApiKeyService.method;

/**
 * The organisation to switch to; the one that is current at the start has the slug 'acme'.
 */
const OTHER = { id: 2, name: 'Other', slug: 'other' };
let t: Translator;
let host: ScriptedHost;
beforeEach(async () => {
  // Refused calls are logged by the code under test, which would fill the output of tests that
  // expect them.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  t = createTranslator(await loadMessages('en'));
  host = await openScriptedWindow();
  // A default for the tests that are about members alone; a later answer for the same method takes
  // its place.
  host.answer(listInvitations, {});
});
afterEach(() => {
  // Unmounts first, while the stubbed globals and the muted console are still in place for the
  // cleanup of effects.
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Typed after the members tab, but it takes the API key tab too, as both can be rendered with `t`
 * alone.
 */
const open = (Tab: typeof MembersSettings) =>
  render(
    <MemoryRouter>
      <Tab t={t} />
    </MemoryRouter>,
  );
const member = (id: bigint, name: string, role = 'member') => ({ userId: id, role, user: { id, name } });
const button = (name: string) => screen.getByRole('button', { name });

it('never shows or removes a member of the organisation that was current before', async () => {
  const slow = Promise.withResolvers<void>();
  host.answer(listMembers, async ({ orgSlug }) => {
    // The first load for 'acme' is answered at once. The second, which the removal causes, waits
    // for `slow`, so an answer for 'acme' is still due when the organisation changes.
    if (orgSlug === 'acme' && host.requests(listMembers).length > 1) await slow.promise;
    return { items: [member(7n, 'Ada', 'owner'), member(8n, `Bo of ${orgSlug}`)], total: 2n };
  });
  host.answer(removeMember, {});
  open(MembersSettings);
  await screen.findByText('Bo of acme');
  // Two members but one select: the owner's row has none.
  expect(screen.getAllByRole('combobox')).toHaveLength(1);
  fireEvent.click(button('Remove: Bo of acme'));
  // A string given as `name` has to match the whole name, so this finds the button of the dialog
  // and not 'Remove: Bo of acme'.
  fireEvent.click(await screen.findByRole('button', { name: 'Remove' }));
  await waitFor(() => expect(host.requests(removeMember)).toMatchObject([{ orgSlug: 'acme', userId: 8n }]));

  await act(() => useAuthStore.getState().setCurrentOrg(OTHER));
  await screen.findByText('Bo of other');
  // Lets the late answer for 'acme' arrive while 'other' is on show. It must not bring the old
  // member back.
  await act(async () => slow.resolve());
  expect(screen.queryByText('Bo of acme')).toBeNull();
});

it('moves the focus to the row that takes the place of a removed one, not to the top of the list', async () => {
  // Kept by the test and shortened on removal, so that the fetch afterwards agrees with what was
  // removed.
  let people = [member(7n, 'Ada', 'owner'), member(8n, 'Bo'), member(9n, 'Cy'), member(10n, 'Di')];
  host.answer(listMembers, () => ({ items: people, total: BigInt(people.length) }));
  host.answer(removeMember, ({ userId }) => {
    people = people.filter((person) => person.userId !== userId);
    return {};
  });
  open(MembersSettings);
  // `fireEvent.click` doesn't move the focus as a real click does, so it is set by hand.
  (await screen.findByRole('button', { name: 'Remove: Cy' })).focus();
  fireEvent.click(button('Remove: Cy'));
  fireEvent.click(await screen.findByRole('button', { name: 'Remove' }));
  // Cy was at index 2 of four. Without Cy, Di is at index 2, so Di's `li` has to be focused.
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Di').closest('li')));
});

it('shows who has joined meanwhile when the user comes back to the window', async () => {
  host.answer(listMembers, { items: [member(7n, 'Ada', 'owner')], total: 1n });
  open(MembersSettings);
  await screen.findByText('Ada');
  // Changes only what the next request will get; the focus event below is what causes that
  // request.
  host.answer(listMembers, { items: [member(7n, 'Ada', 'owner'), member(8n, 'Bo')], total: 2n });
  fireEvent.focus(window);
  await screen.findByText('Bo');
});

it('loads members and invitations with one retry', async () => {
  const down = { kind: 'http', status: 503, code: 'unavailable', message: 'down' } as const;
  host.refuse(listMembers, down);
  host.refuse(listInvitations, down);
  open(MembersSettings);
  // `findByRole` fails on two matches, so this also proves that two failed lists lead to a single
  // button.
  const retry = await screen.findByRole('button', { name: /tryAgain$/ });
  host.answer(listMembers, { items: [member(7n, 'Ada', 'owner')], total: 1n });
  host.answer(listInvitations, { items: [{ id: 1n, email: 'bo@acme', role: 'member' }] });
  // One click has to fetch both lists, which is why both answers were replaced before it.
  fireEvent.click(retry);
  await screen.findByText('Ada');
  await screen.findByText('bo@acme');
});

// The columns are the service's code, its message, the start of the shown text, and the billing
// button, if there is one. The two ALREADY_EXISTS rows differ by message alone: 'a Pending
// invitation is there' contains 'pending invitation' once in lower case, 'a member' doesn't.
it.each([
  ['NO_AVAILABLE_SEATS', '', /^No available seats/, 'Manage Seats'],
  ['SUBSCRIPTION_FROZEN', '', /^Your subscription has expired/, 'Renew Subscription'],
  ['ALREADY_EXISTS', 'a Pending invitation is there', /^A pending invitation already exists/, undefined],
  ['ALREADY_EXISTS', 'a member', /^This user is already a member/, undefined],
  ['invalid_argument', 'no address', /^Failed to invite member/, undefined],
])('says why an invitation was refused: %s %s', async (code, message, text, way) => {
  host.answer(listMembers, {});
  host.refuse(createInvitation, { kind: 'http', status: 400, code, message });
  open(MembersSettings);
  fireEvent.click(button('Invite Member'));
  const dialog = within(screen.getByRole('dialog'));
  fireEvent.change(dialog.getByLabelText('Email Address'), { target: { value: 'bo@acme' } });
  fireEvent.click(dialog.getByRole('button', { name: 'Send Invite' }));
  await dialog.findByText(text);
  // A refusal leaves the dialog open with the address in it, so that the user needn't type it
  // again.
  expect(dialog.getByLabelText<HTMLInputElement>('Email Address').value).toBe('bo@acme');
  // Compares the whole list of such buttons, so a row without a way to billing also proves that
  // none is offered.
  expect(
    dialog.queryAllByRole('button', { name: /Seats|Renew/ }).map(({ textContent }) => textContent),
  ).toEqual(way ? [way] : []);
});

it('keeps the draft of an invitation when another window switches the organisation, for its own organisation alone', async () => {
  const acme = readCurrentOrg();
  host.answer(listMembers, {});
  open(MembersSettings);
  // A function and not an element, because the field is a new one each time the dialog is opened.
  const email = () => screen.getByLabelText<HTMLInputElement>('Email Address');
  fireEvent.click(button('Invite Member'));
  fireEvent.change(email(), { target: { value: 'bo@ac' } });
  const comeTo = (org: typeof acme) => act(() => useAuthStore.getState().setCurrentOrg(org));
  await comeTo(OTHER);
  // After a switch the dialog has to be opened again; here it must not show what was typed for the
  // other organisation.
  fireEvent.click(button('Invite Member'));
  expect(email().value).toBe('');
  await comeTo(acme);
  fireEvent.click(button('Invite Member'));
  expect(email().value).toBe('bo@ac');
  // Cancelling gives the draft up, whereas the switches before kept it: 'bo@ac' came back after
  // those and is gone after this.
  fireEvent.click(button('Cancel'));
  fireEvent.click(button('Invite Member'));
  expect(email().value).toBe('');
});

it('creates a key with the chosen options and shows it once', async () => {
  host.answer(listApiKeys, {});
  host.answer(createApiKey, { apiKey: { id: 1n }, rawKey: 'cvk_secret' });
  open(APIKeysSettings);
  fireEvent.click(button('Create API Key'));
  const dialog = within(screen.getByRole('dialog'));
  // The spaces around the name are to be cut, so 'Builds' is sent. A description of nothing but
  // spaces counts as none.
  fireEvent.change(dialog.getByLabelText('Name'), { target: { value: '  Builds ' } });
  fireEvent.change(dialog.getByLabelText('Description'), { target: { value: '  ' } });
  fireEvent.change(dialog.getByLabelText('Expiration'), { target: { value: '7776000' } });
  // Chosen in another order than the alphabet's or the reverse: the request below lists the scopes
  // as they were clicked.
  fireEvent.click(dialog.getByText('Write Loops'));
  fireEvent.click(dialog.getByText('Read Pods'));
  fireEvent.click(dialog.getByRole('button', { name: 'Create' }));
  await screen.findByText('cvk_secret');
  const [request] = host.requests(createApiKey);
  expect(request).toMatchObject({
    name: 'Builds',
    scopes: ['loops:write', 'pods:read'],
    expiresIn: 7776000n,
  });
  // Checked apart, because `toMatchObject` passes over properties that it isn't given.
  expect(request?.description).toBeUndefined();
  fireEvent.click(button('Done'));
  expect(screen.queryByText('cvk_secret')).toBeNull();
});

it('shows each of two new keys, also that of a dialog that was closed too early', async () => {
  const slow = Promise.withResolvers<void>();
  host.answer(listApiKeys, {});
  host.answer(createApiKey, async ({ name }) => {
    // Holds back the first key alone, so that the second overtakes it.
    if (name === 'First') await slow.promise;
    return { apiKey: { id: 1n }, rawKey: `cvk_${name}` };
  });
  open(APIKeysSettings);
  const create = (name: string) => {
    fireEvent.click(button('Create API Key'));
    const dialog = within(screen.getByRole('dialog'));
    fireEvent.change(dialog.getByLabelText('Name'), { target: { value: name } });
    fireEvent.click(dialog.getByText('Read Pods'));
    fireEvent.click(dialog.getByRole('button', { name: 'Create' }));
    return dialog;
  };
  // Cancels while the request for 'First' is under way. The service still makes that key, so its
  // secret has to be shown later.
  fireEvent.click(create('First').getByRole('button', { name: 'Cancel' }));
  create('Second');
  await screen.findByText('cvk_Second');
  await act(async () => slow.resolve());
  // The late key must wait its turn: `getByText` throws if it had pushed 'cvk_Second' off the
  // screen.
  screen.getByText('cvk_Second');
  fireEvent.click(button('Done'));
  // Closing one key brings up the next, so neither secret is lost.
  await screen.findByText('cvk_First');
  fireEvent.click(button('Done'));
});

it('shows a new key until the user closes it, also after another window has switched the organisation, and in its own organisation alone', async () => {
  const acme = readCurrentOrg();
  const slow = Promise.withResolvers<void>();
  host.answer(listApiKeys, {});
  host.answer(createApiKey, async () => {
    await slow.promise;
    return { apiKey: { id: 1n }, rawKey: 'cvk_once' };
  });
  open(APIKeysSettings);
  const comeTo = (org: typeof acme) => act(() => useAuthStore.getState().setCurrentOrg(org));
  fireEvent.click(button('Create API Key'));
  fireEvent.change(screen.getByLabelText('Name'), { target: { value: 'Builds' } });
  fireEvent.click(screen.getByText('Read Pods'));
  fireEvent.click(button('Create'));
  // Leaves before the key has been made, so the answer arrives while another organisation is
  // current.
  await comeTo(OTHER);
  await act(async () => slow.resolve());
  expect(screen.queryByText('cvk_once')).toBeNull();
  await comeTo(acme);
  await screen.findByText('cvk_once');
  // Switching away hides the key but doesn't count as closing it; only 'Done' below does.
  await comeTo(OTHER);
  expect(screen.queryByText('cvk_once')).toBeNull();
  await comeTo(acme);
  fireEvent.click(button('Done'));
  await comeTo(OTHER);
  await comeTo(acme);
  expect(screen.queryByText('cvk_once')).toBeNull();
  // The key outlasts a switch, yet it must not get there by way of `localStorage`.
  expect(JSON.stringify({ ...localStorage })).not.toContain('cvk_once');
});

it('removes an emptied description, and leaves a key off that a colleague has switched off', async () => {
  const key = { id: 1n, name: 'Builds', description: 'Old', scopes: ['pods:read'], isEnabled: true };
  host.answer(listApiKeys, { items: [key], total: 1n });
  host.answer(updateApiKey, key);
  open(APIKeysSettings);
  fireEvent.click(await screen.findByRole('button', { name: 'Edit API Key' }));
  const dialog = within(screen.getByRole('dialog'));
  fireEvent.change(dialog.getByLabelText('Description'), { target: { value: '' } });
  // The dialog was opened with `isEnabled` true, and from now on the service says false. The save
  // has to send the newer value, or it would switch the key on again.
  host.answer(listApiKeys, { items: [{ ...key, isEnabled: false }], total: 1n });
  fireEvent.click(dialog.getByRole('button', { name: 'Save Changes' }));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // The emptied description is sent as an empty text, not left out as it is when a key is created.
  expect(host.requests(updateApiKey)).toMatchObject([
    { name: 'Builds', description: '', scopes: ['pods:read'], isEnabled: false },
  ]);
});

it('says when a key was used last, or that it never was', async () => {
  // 3,600,000 ms are one hour, which gives '1h ago'. 'Spare' below has no such time and reads
  // 'Never used'.
  const used = { id: 1n, name: 'Builds', lastUsedAt: new Date(Date.now() - 3_600_000).toISOString() };
  host.answer(listApiKeys, { items: [used, { id: 2n, name: 'Spare' }], total: 2n });
  open(APIKeysSettings);
  await screen.findByText('Last used 1h ago · Never expires');
  screen.getByText('Never used · Never expires');
});

it('tells the state of a key', () => {
  // Times relative to now, so the cases don't age: 60,000 ms ahead is still 'enabled', 1,000 ms
  // back is 'expired'.
  const at = (ms: number) => new Date(Date.now() + ms).toISOString();
  const states = [
    { isEnabled: true },
    { isEnabled: true, expiresAt: '' },
    { isEnabled: true, expiresAt: at(60_000) },
    { isEnabled: true, expiresAt: at(-1000) },
    { isEnabled: false, expiresAt: at(-1000) },
  ].map((key) => apiKeyState(key).text);
  // The last key is both switched off and past its time: 'disabled' goes before 'expired'.
  expect(states).toEqual(['enabled', 'enabled', 'enabled', 'expired', 'disabled']);
});

it('switches to another organisation after one was deleted, and to none after the last', async () => {
  const { setOrganizations } = useAuthStore.getState();
  // The order matters for the rest: 'acme' is current and goes first, so that 'other' is left to
  // switch to.
  await setOrganizations([readCurrentOrg()!, OTHER]);
  // The result is the path to go to: the workspace of the organisation that is left, or '/' when
  // none is.
  expect(await forgetOrganization('acme')).toBe('/other/workspace');
  expect(readCurrentOrg()?.slug).toBe('other');
  expect(await forgetOrganization('other')).toBe('/');
  expect(readCurrentOrg()).toBeNull();
});
