// @vitest-environment jsdom
import { act, cleanup, render, waitFor } from '@testing-library/react';
import { createHashRouter, RouterProvider } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { readCurrentOrg, useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';
import { routeTable } from './route-table.tsx';

// The sign-in page has its own tests, in the real application.
vi.mock('./LoginPage.tsx', () => ({ default: () => null }));

/**
 * Opens the route table in a window with a scripted host, and checks where addresses lead and what
 * is rendered. openWindow prepares the host's answers and the session, sets the address, and then
 * renders a new router; the tests poll until redirects have settled. The test of the error
 * boundary needs none of this and renders a component that throws.
 */
const ACME = { id: 1, name: 'Acme', slug: 'acme' };
const OTHER = { id: 2, name: 'Other', slug: 'other' };

function Broken(): never {
  throw new Error('no texts');
}

async function openWindow(path: string, signedIn: boolean) {
  // jsdom has no matchMedia. This one matches no query, and has the listener methods that
  // subscribers call.
  Object.assign(window, {
    matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }),
  });
  const host = await openScriptedWindow();
  const user = { id: 7, email: 'ada@example.com', username: 'ada' };
  host.handle('authBootstrap', () =>
    JSON.stringify(signedIn ? { kind: 'authenticated', user, current_org: ACME } : { kind: 'anonymous' }),
  );
  host.handle('authGetToken', () => 'token');
  // In seconds, an hour ahead: a clock of 1,700,000,000,000 ms gives 1,700,003,600.
  host.handle('authGetExpiresAt', () => Math.floor(Date.now() / 1000) + 3600);
  host.handle('authGetOrganizationsJson', () => JSON.stringify([ACME, OTHER]));
  // The user must be known before the store counts as hydrated, since the shell redirects a
  // hydrated window without a user to the sign-in page.
  await useAuthStore.getState().bootstrap();
  useAuthStore.getState().setHasHydrated(true);
  // Set before the router is created, which reads its first location from the hash.
  window.location.hash = path;
  return render(<RouterProvider router={createHashRouter(routeTable)} />);
}

afterEach(cleanup);

test.each([
  ['/', '#/login'],
  ['/acme/tickets', '#/login'],
  ['/popout/channel/12', '#/login?redirect=%2Fpopout%2Fchannel%2F12'],
])('signed out, %s leads to %s', async (path, address) => {
  await openWindow(path, false);
  await waitFor(() => expect(window.location.hash).toBe(address));
});

// For example, "/acme/repositories/7" matches the route with an id, whose redirect adds "&id=7".
// An unknown organisation keeps its address, while the current organisation stays "acme".
test.each([
  ['/', '#/acme/workspace', 'acme'],
  ['/other', '#/other/workspace', 'other'],
  ['/acme/runners', '#/acme/infra?tab=runners', 'acme'],
  ['/acme/repositories/7', '#/acme/infra?tab=repositories&id=7', 'acme'],
  ['/settings', '#/settings/general', 'acme'],
  ['/nobodys/tickets', '#/nobodys/tickets', 'acme'],
])('signed in, %s leads to %s in the organisation %s', async (path, address, organization) => {
  const { container } = await openWindow(path, true);
  await waitFor(() => {
    expect(container.querySelector('nav')).not.toBeNull();
    expect([window.location.hash, readCurrentOrg()?.slug]).toEqual([address, organization]);
  });
});

test('a location without a page says so, without a shell', async () => {
  // The organisation's route has no child for "elsewhere", so the catch-all route matches, which
  // lies outside the shell.
  const { container } = await openWindow('/acme/elsewhere', true);
  await waitFor(() => expect(container.textContent).toContain('errors.unexpected'));
  expect(container.querySelector('nav')).toBeNull();
});

test('an uncaught error is shown with its message and a button to go on', () => {
  // React also reports errors that a boundary has caught to the console; this keeps them out of
  // the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { container } = render(
    <RootErrorBoundary>
      <Broken />
    </RootErrorBoundary>,
  );
  // textContent joins the heading, the message "no texts" and the button's label without spaces.
  expect(container.textContent).toBe('Something went wrongno textsReload');
});

test('a pod that was closed opens again when its next notification is followed', async () => {
  const { getPaneByPodKey } = useWorkspaceStore.getState();
  const follow = async () => {
    window.location.hash = '#/acme/workspace?pod=p';
    await waitFor(() => {
      expect(getPaneByPodKey('p')).toBeDefined();
      // The address must have lost its query before the pod is followed again: setting an
      // unchanged hash causes no navigation.
      expect(window.location.hash).toBe('#/acme/workspace');
    });
  };
  await openWindow('/acme/workspace', true);
  await follow();
  // After this, the pod opens only if the page has forgotten that it already took this key from
  // the address.
  act(() => useWorkspaceStore.getState().removePaneByPodKey('p'));
  await follow();
});
