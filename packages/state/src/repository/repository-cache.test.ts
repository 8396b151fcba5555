/*
 * Takes repositories from a fetched reply through removal to the bytes that the cache gives out,
 * and checks that ids are compared whole and that absent fields stay absent.
 */
import { ReplaceCachedRepositoriesRequestSchema } from '@corvantile/schema/repo_state';
import { ListRepositoriesResponseSchema } from '@corvantile/schema/repository';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { RepositoryCache } from './repository-cache.ts';

it('removes exactly the repository with that id, and keeps absent things absent', () => {
  const cache = new RepositoryCache();
  const items = [{ id: 1n }, { id: 12n }, { id: 2n, webhookConfig: { url: 'https://hook' } }];
  cache.applyFetchedRepositories(encodeMessage(ListRepositoriesResponseSchema, { items }));
  // '12' holds both other ids as digits, so a comparison by parts would remove too much. '99' is
  // unknown and must change nothing.
  cache.removeRepository('12');
  cache.removeRepository('99');
  expect(cache.repositories).toMatchObject([{ id: 1 }, { id: 2, webhook_config: { events: [] } }]);
  expect(cache.repositories[0]?.http_clone_url).toBeUndefined();
  expect(cache.repositories[0]?.webhook_config).toBeUndefined();
  const read = decodeMessage(ReplaceCachedRepositoriesRequestSchema, cache.repositoriesBytes());
  expect(read.repositories).toMatchObject([{ id: 1n }, { id: 2n, webhookConfig: { url: 'https://hook' } }]);
});
