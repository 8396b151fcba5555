// The organisation's repositories, as the last fetch gave them.
import { ReplaceCachedRepositoriesRequestSchema } from '@corvantile/schema/repo_state';
import { ListRepositoriesResponseSchema } from '@corvantile/schema/repository';
import { type AnyId, decodeMessage, type EncodedMessage, encodeMessage } from '../messages/encoded.ts';
import { RecordList } from '../records/record-list.ts';
import { type CachedRepository, cacheToProtoRepository, repositoryToCache } from './repository-records.ts';

export class RepositoryCache {
  readonly #repositories = new RecordList<CachedRepository, string>((repository) => String(repository.id));

  /** The same array until something changes. */
  get repositories(): readonly CachedRepository[] {
    return this.#repositories.items;
  }

  repositoriesBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedRepositoriesRequestSchema, {
      repositories: this.repositories.map(cacheToProtoRepository),
    });
  }

  applyFetchedRepositories(reply: EncodedMessage): void {
    this.#repositories.replaceAll(
      decodeMessage(ListRepositoriesResponseSchema, reply).items.map(repositoryToCache),
    );
  }

  removeRepository(id: AnyId): void {
    this.#repositories.remove(String(id));
  }

  clear(): void {
    this.#repositories.clear();
  }
}
