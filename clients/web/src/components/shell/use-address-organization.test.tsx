// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { MemoryRouter, type NavigateFunction, Route, Routes, useLocation, useNavigate } from 'react-router';
import { expect, test, vi } from 'vitest';
import { create } from 'zustand';
import { useAddressOrganization } from './use-address-organization.ts';

/**
 * Renders a small page in a memory router over a mocked session store, and checks how the hook
 * settles a difference between the organisation in the address and the store's current one. Each
 * test puts a fresh store into `session` before it opens a page, and the mocked functions look it
 * up when they are called. A `setState` from a test stands for another window: it bypasses
 * `setCurrentOrg`, so `switched` lists only the switches that the hook asked for.
 */
const session = vi.hoisted(() => ({ store: undefined as unknown as ReturnType<typeof sessionOf> }));
// Vitest lifts this call above the imports, so the factory can only use variables made with
// `vi.hoisted`.
vi.mock('@/lib/session/auth-store.ts', () => ({
  readCurrentOrg: () => session.store.getState().current,
  useCurrentOrg: () => session.store((state) => state.current),
  useAuthOrganizations: () => session.store((state) => state.organizations),
  useAuthStore: (select: (state: unknown) => unknown) => session.store(select),
}));

const ORGANIZATIONS = [{ slug: 'acme' }, { slug: 'boats' }];

/** A session whose organisation is switched by this window, or from outside. */
function sessionOf(current: string) {
  const switched: string[] = [];
  return Object.assign(
    create<{
      current: { slug: string } | null;
      organizations: { slug: string }[];
      setCurrentOrg(organization: { slug: string }): Promise<void>;
    }>((set) => ({
      current: { slug: current },
      organizations: ORGANIZATIONS,
      async setCurrentOrg(organization) {
        switched.push(organization.slug);
        set({ current: organization });
      },
    })),
    { switched },
  );
}

/**
 * Set by each render of Page, so that a test can navigate from outside the component.
 */
let navigate: NavigateFunction;

function Page() {
  navigate = useNavigate();
  return `${useLocation().pathname} ${useAddressOrganization(true)}`;
}

async function openPage(address: string) {
  const { container } = await act(async () =>
    render(
      <MemoryRouter initialEntries={[address]}>
        <Routes>
          <Route path="/:org/*" element={<Page />} />
          <Route path="*" element="start" />
        </Routes>
      </MemoryRouter>,
    ),
  );
  return container;
}

test('the address leads, but follows when another window has switched the organisation', async () => {
  session.store = sessionOf('acme');
  const shown = await openPage('/boats/tickets');
  // The store starts at acme and the address names boats: the hook asks once for boats, and the
  // page ends settled there.
  expect([session.store.switched, shown.textContent]).toEqual([['boats'], '/boats/tickets settled']);

  // Boats has been settled by now, so acme can only come from outside: the address moves and
  // `switched` gets no second entry.
  await act(async () => session.store.setState({ current: { slug: 'acme' } }));
  expect([session.store.switched, shown.textContent]).toEqual([['boats'], '/acme/workspace settled']);
});

test('the address leaves an organisation deleted in another window, and stays at an unknown one', async () => {
  session.store = sessionOf('boats');
  const shown = await openPage('/boats/tickets');
  await act(async () =>
    session.store.setState({ current: { slug: 'acme' }, organizations: [{ slug: 'acme' }] }),
  );
  expect(shown.textContent).toBe('/acme/workspace settled');
  // With neither a current nor a wanted organisation the hook goes to '/', which only the
  // catch-all route matches.
  await act(async () => session.store.setState({ current: null, organizations: [] }));
  expect(shown.textContent).toBe('start');

  session.store = sessionOf('acme');
  expect((await openPage('/nowhere/tickets')).textContent).toBe('/nowhere/tickets settled');
});

test('the address leads again after one of a foreign organisation, whatever another window chose meanwhile', async () => {
  session.store = sessionOf('acme');
  const shown = await openPage('/acme/tickets');
  await act(async () => navigate('/nowhere/tickets'));
  await act(async () => session.store.setState({ current: { slug: 'boats' } }));
  await act(async () => navigate('/acme/tickets'));
  // The unknown address cleared the settled slug. The return to acme therefore asks for acme,
  // instead of following boats.
  expect([session.store.switched, shown.textContent]).toEqual([['acme'], '/acme/tickets settled']);
});
