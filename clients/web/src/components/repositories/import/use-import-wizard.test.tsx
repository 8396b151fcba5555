// @vitest-environment jsdom
import { RepositoryService } from '@corvantile/schema/repository';
import { UserRepositoryProviderService } from '@corvantile/schema/user_credential';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useImportWizard } from './use-import-wizard.ts';

/**
 * Runs the wizard hook against a scripted host that answers or refuses each service method. The
 * tests cover what depends on timing and failure: answers that arrive in the wrong order, a page
 * that cannot be loaded, and an import that is refused or outlives its dialog. Each test sets its
 * own answers and then opens the wizard, which waits until the connections are there.
 */
const { listRepositoryProviders, listProviderRepositories } = UserRepositoryProviderService.method;
const { createRepository, listRepositories } = RepositoryService.method;
const t = createTranslator({});

let host: ScriptedHost;
beforeEach(async () => {
  // The hook logs failed loads with console.error, and the refusals below are intended.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  host = await openScriptedWindow();
  // Only 1 and 2 can be browsed: 3 is inactive, and 4 has neither an identity nor a bot token.
  host.answer(listRepositoryProviders, {
    items: [
      { id: 1n, isActive: true, hasBotToken: true },
      { id: 2n, isActive: true, hasIdentity: true },
      { id: 3n, isActive: false, hasBotToken: true },
      { id: 4n, isActive: true },
    ],
  });
  // The store lists the repositories again after an import, so this method needs an answer too.
  host.answer(listRepositories, {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

async function openWizard() {
  const hosts = { onClose: vi.fn(), onImported: vi.fn() };
  const rendered = renderHook(() => useImportWizard({ ...hosts, existingRepositories: [], t }));
  // Waits for the load that starts on mount, and checks the filter at the same time. The ids
  // arrive as bigint and are plain numbers in the state.
  await waitFor(() => expect(rendered.result.current.state.providers.map(({ id }) => id)).toEqual([1, 2]));
  return { ...rendered, ...hosts };
}

it('shows the repositories of the connection that was chosen last, however late the others answer', async () => {
  // Holds back the answer for connection 1 until the test releases it.
  const slow = Promise.withResolvers<void>();
  host.answer(listProviderRepositories, async ({ id }) => {
    if (id === 1n) await slow.promise;
    return { items: [{ name: `of ${id}` }], total: 1 };
  });
  const { result } = await openWizard();
  const [first, second] = result.current.state.providers;
  act(() => result.current.selectProvider(first!));
  act(() => result.current.selectProvider(second!));
  await waitFor(() => expect(result.current.state.loadingRepos).toBe(false));
  // The late answer comes in only after connection 2 is on show, so it would replace the list if
  // it were still accepted.
  await act(async () => slow.resolve());
  expect(result.current.state.repositories.map(({ name }) => name)).toEqual(['of 2']);
});

it('stays at the page on show when the next one could not be loaded', async () => {
  // The page is asked for directly below, as hasNextPage would be false here: one row is less than
  // a full page of 20.
  host.answer(listProviderRepositories, { items: [{ name: 'first' }], total: 40 });
  const { result } = await openWizard();
  await act(async () => result.current.selectProvider(result.current.state.providers[0]!));
  await waitFor(() => expect(result.current.state.repositories).toHaveLength(1));
  host.refuse(listProviderRepositories, { kind: 'http', status: 503, message: 'Busy' });
  act(() => result.current.loadRepositories(2));
  await waitFor(() => expect(result.current.state.errors.browse).toBeDefined());
  // The number must go back with the rows: page 2 over the rows of page 1 would make the next
  // button ask for page 3.
  expect(result.current.state).toMatchObject({ page: 1, repositories: [{ name: 'first' }] });
});

it('keeps a refused import with its reason, and closes only the dialog that asked', async () => {
  host.refuse(createRepository, {
    kind: 'http',
    status: 400,
    code: 'invalid_argument',
    message: 'No such address',
  });
  const { result, onClose, unmount } = await openWizard();
  // The slug is left out on purpose, so the first attempt to continue must stay at the manual step
  // with an error.
  act(() => result.current.change({ step: 'manual', manualCloneURL: 'https://h/x', manualName: 'x' }));
  act(() => void result.current.handleManualContinue());
  expect(result.current.state).toMatchObject({ step: 'manual', errors: { manual: expect.anything() } });
  // Each change has its own act, because the actions read the values of the render they belong to;
  // result.current must be the newer one before continuing.
  act(() => result.current.change({ manualSlug: 'h/x' }));
  act(() => void result.current.handleManualContinue());
  await act(() => result.current.handleImport());
  expect(result.current.state).toMatchObject({
    step: 'confirm',
    importing: false,
    manualName: 'x',
    errors: { confirm: 'No such address' },
  });

  const slow = Promise.withResolvers<void>();
  host.answer(createRepository, async () => {
    await slow.promise;
    return {};
  });
  let importing: Promise<void>;
  act(() => {
    // Started but not awaited inside act, so that the dialog can be unmounted while the request is
    // still open.
    importing = result.current.handleImport();
  });
  unmount();
  slow.resolve();
  await importing!;
  // The import itself still counts: the list is fetched again, but a dialog that is gone must not
  // call onClose, which could close one opened since.
  expect(onClose).not.toHaveBeenCalled();
  expect(host.called).toContain('ListRepositories');
});
