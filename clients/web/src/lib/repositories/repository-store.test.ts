// @vitest-environment jsdom
import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import { RepositoryService } from '@corvantile/schema/repository';
import { expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useRepositoryStore } from './repository-store.ts';

const { listRepositories, deleteRepository } = RepositoryService.method;

it('fetches the list once for screens that open together, and again after a failure or on request', async () => {
  const host = await openScriptedWindow();
  const { ensureRepositories, fetchRepositories } = useRepositoryStore.getState();
  // Counts requests that reached the host, so calls that shared one count once.
  const readings = () => host.called.filter((name) => name === 'ListRepositories').length;
  // The two calls below share this one refused request, hence 1 reading and its message as the
  // error.
  host.refuse(listRepositories, { kind: 'http', status: 503, message: 'Busy' });
  await Promise.all([ensureRepositories(), ensureRepositories()]);
  expect([readings(), useRepositoryStore.getState().error]).toEqual([1, 'Busy']);
  host.answer(listRepositories, { items: [{ id: 1n }] });
  // A failed reading isn't kept, so these calls start the second one. The call after them finds
  // the list just fetched and sends nothing.
  await Promise.all([ensureRepositories(), ensureRepositories({ silent: true })]);
  await ensureRepositories();
  expect([readings(), useRepositoryStore.getState().error]).toEqual([2, null]);
  // Unlike `ensureRepositories`, this doesn't settle for the list at hand: the third reading.
  await fetchRepositories();
  expect(readings()).toBe(3);
  // `fresh` rules out the finished reading, yet both calls share the new one, so the count rises
  // by 1 and not 2.
  await Promise.all([ensureRepositories({ fresh: true }), ensureRepositories({ fresh: true })]);
  expect(readings()).toBe(4);
});

it('takes a repository off the list only when the service deleted it', async () => {
  const host = await openScriptedWindow();
  const store = useRepositoryStore.getState();
  // Read from the adapter's cache, since the store itself holds no repositories.
  const listed = () => getRepoState().cache.repositories.map(({ id }) => id);
  // The store removes by the id as text, and '1' is also the start of '12': only an exact match
  // may go.
  host.answer(listRepositories, { items: [{ id: 1n }, { id: 12n }] });
  await store.fetchRepositories();
  host.refuse(deleteRepository, { kind: 'http', status: 409, message: 'In use' });
  await expect(store.deleteRepository(1)).rejects.toThrow('In use');
  expect(listed()).toEqual([1, 12]);
  host.answer(deleteRepository, {});
  await store.deleteRepository(1);
  expect(listed()).toEqual([12]);
  // A 404 means that the repository is already gone, so the call resolves and the entry leaves the
  // list.
  host.refuse(deleteRepository, { kind: 'http', status: 404, message: 'Not found' });
  await store.deleteRepository(12);
  expect(listed()).toEqual([]);
});
