// The organisation's repositories, as the last fetch gave them.
import { ReplaceCachedRepositoriesRequestSchema } from '@corvantile/schema/repo_state';
import { ListRepositoriesResponseSchema } from '@corvantile/schema/repository';
import { type AnyId, decodeMessage, type EncodedMessage, encodeMessage } from '../messages/encoded.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { RecordList } from '../records/record-list.ts';
import { type CachedRepository, cacheToProtoRepository, repositoryToCache } from './repository-records.ts';

export class RepositoryCache {
  /**
   * Keys are strings because ids come in several forms: 12, 12n and '12' all become '12'.
   */
  readonly #repositories = new RecordList<CachedRepository, string>((repository) => String(repository.id));

  readonly #changeTimes = new ChangeTimes<string>();

  /** The same array until something changes. */
  get repositories(): readonly CachedRepository[] {
    return this.#repositories.items;
  }

  repositoriesBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedRepositoriesRequestSchema, {
      repositories: this.repositories.map(cacheToProtoRepository),
    });
  }

  /** `askedAt`: when the reply was asked for. A repository that was removed since does not come back. */
  applyFetchedRepositories(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListRepositoriesResponseSchema, reply);
    // `replaceAll` may bring a removed repository back for a moment; `takeReply` then takes out
    // what was removed at or after `askedAt`. Without `askedAt` no removal counts as later, and
    // the reply stands as it is.
    this.#changeTimes.takeReply(askedAt, () => this.#repositories.replaceAll(items.map(repositoryToCache)), {
      find: (id) => this.#repositories.find(id),
      keep: (known) => this.#repositories.upsert(known, 'last'),
      remove: (id) => this.#repositories.remove(id),
    });
  }

  removeRepository(id: AnyId): void {
    this.#repositories.remove(String(id));
    // Noted even if the cache doesn't hold the id, since a list on its way may still contain it.
    this.#changeTimes.noteRemoval(String(id));
  }

  clear(): void {
    // The noted removals stay, so a reply from before a removal can't undo it after clearing
    // either.
    this.#repositories.clear();
  }
}
