// @vitest-environment jsdom
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { act, renderHook } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { readCurrentOrg, useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useEnterOrganization } from './use-enter-organization.ts';

/**
 * Makes two attempts to create an organisation, with the same network error as the answer to both,
 * and changes only what the service lists in between. With the old list the attempt must fail and
 * leave `acme` current; with the new organisation listed it must succeed and make `night-ferry`
 * current.
 */
const OLD = { id: 1, name: 'Acme', slug: 'acme' };
const NEW = { id: 2, name: 'Night Ferry', slug: 'night-ferry' };

test('enters an organisation that was created though the answer was lost, and no other one', async () => {
  const host = await openScriptedWindow();
  let atService = [OLD];
  // Reads `atService` at each call, so the assignment further down changes the next answer without
  // a new handler.
  host.handle('authFetchOrganizations', () => JSON.stringify(atService));
  // Fills the store first, so that the old organisation is known before the first attempt.
  await useAuthStore.getState().fetchOrganizations();
  const { result } = renderHook(useEnterOrganization, { wrapper: MemoryRouter });
  const create = () =>
    act(() =>
      result.current(
        () => Promise.reject(serviceErrorToError({ kind: 'network', message: 'cut' })),
        ({ slug }) => `/${slug}`,
      ),
    );
  await expect(create()).rejects.toThrow();
  expect(readCurrentOrg()?.slug).toBe('acme');
  atService = [OLD, NEW];
  await create();
  expect(readCurrentOrg()?.slug).toBe('night-ferry');
});
