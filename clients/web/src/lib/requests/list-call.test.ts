// @vitest-environment jsdom
import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import { OrgService } from '@corvantile/schema/org';
import { RepositoryService } from '@corvantile/schema/repository';
import { beforeEach, expect, it } from 'vitest';
import { listMembers } from '@/lib/account/organization-api.ts';
import { listRepositories } from '@/lib/repositories/repository-client.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';

const { listRepositories: method } = RepositoryService.method;
/**
 * `to` is excluded: `numbers(0, 120)` gives 120 ids, 0 to 119.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, i) => from + i);

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // `true` replaces the whole state instead of merging, so nothing from the previous test stays in
  // the shared store.
  useRepositoryStore.setState(useRepositoryStore.getInitialState(), true);
});

/** A service with pages of at most 50 items. */
function serve(list: () => number[]): void {
  host.answer(method, ({ offset = 0, limit = 50 }) => {
    const ids = list();
    // The caller asks for 500 but gets 50 at most, so it must continue from the number of items
    // received: 120 items take offsets 0, 50 and 100.
    const page = ids.slice(offset, offset + Math.min(limit, 50));
    return { items: page.map((id) => ({ id: BigInt(id) })), total: BigInt(ids.length), offset };
  });
}

it('shows every repository, in one step', async () => {
  serve(() => numbers(0, 120));
  const seen = new Set<number>();
  // Collects the cache's length at each store update. A list applied page by page would also leave
  // 50 or 100 in the set.
  const end = useRepositoryStore.subscribe(() => seen.add(getRepoState().cache.repositories.length));
  await useRepositoryStore.getState().fetchRepositories();
  end();
  expect(getRepoState().cache.repositories.map(({ id }) => id)).toEqual(numbers(0, 120));
  expect([...seen]).toEqual([0, 120]);
});

it('contains each item once, although one is added in front while the list is fetched', async () => {
  let calls = 0;
  // The first request sees ids 1 to 79, later ones 0 to 79. Page one is 1 to 50 and offset 50 then
  // starts with 50 again, so 50 would be in twice and 0 missing. The total's change from 79 to 80
  // makes the fetch start over.
  serve(() => numbers(++calls > 1 ? 0 : 1, 80));
  const { items, offset } = await listRepositories('acme');
  expect([items.map(({ id }) => id), offset]).toEqual([numbers(0, 80), 0]);
});

it('fetches a single page on request, and stops when there are fewer items than the total', async () => {
  serve(() => numbers(0, 120));
  expect((await listRepositories('acme', { offset: 100 })).items).toHaveLength(20);
  // The second request, at offset 1, gets an empty page although the total is still 9. The loop
  // must end there, or it would ask for offset 1 forever.
  host.answer(OrgService.method.listMembers, ({ offset }) => ({ items: offset ? [] : [{}], total: 9n }));
  expect((await listMembers('acme')).items).toHaveLength(1);
});
