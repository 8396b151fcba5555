// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { create } from 'zustand';
import { useAddressOrganization } from './use-address-organization.ts';

const session = vi.hoisted(() => ({ store: undefined as unknown as ReturnType<typeof sessionOf> }));
vi.mock('@/lib/session/auth-store.ts', () => ({
  readCurrentOrg: () => session.store.getState().current,
  useCurrentOrg: () => session.store((state) => state.current),
  useAuthOrganizations: () => ORGANIZATIONS,
  useAuthStore: (select: (state: unknown) => unknown) => session.store(select),
}));

const ORGANIZATIONS = [{ slug: 'acme' }, { slug: 'boats' }];

/** A session whose organisation is switched by this window, or from outside. */
function sessionOf(current: string) {
  const switched: string[] = [];
  return Object.assign(
    create<{ current: { slug: string }; setCurrentOrg(organization: { slug: string }): Promise<void> }>(
      (set) => ({
        current: { slug: current },
        async setCurrentOrg(organization) {
          switched.push(organization.slug);
          set({ current: organization });
        },
      }),
    ),
    { switched },
  );
}

function Page() {
  return `${useLocation().pathname} ${useAddressOrganization(true)}`;
}

test('the address leads, but follows when another window has switched the organisation', async () => {
  session.store = sessionOf('acme');
  const shown = await act(async () =>
    render(
      <MemoryRouter initialEntries={['/boats/tickets']}>
        <Routes>
          <Route path="/:org/*" element={<Page />} />
        </Routes>
      </MemoryRouter>,
    ),
  );
  expect([session.store.switched, shown.container.textContent]).toEqual([
    ['boats'],
    '/boats/tickets settled',
  ]);

  await act(async () => session.store.setState({ current: { slug: 'acme' } }));
  expect([session.store.switched, shown.container.textContent]).toEqual([
    ['boats'],
    '/acme/workspace settled',
  ]);
});
