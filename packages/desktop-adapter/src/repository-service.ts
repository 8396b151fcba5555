// The window's repositories. The core keeps none, so nothing is passed on; every call goes through the fallback.
import type { AnyId, EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { RepositoryCache } from '@corvantile/state/repository/repository-cache.ts';
import { ExternalRepositoryMethods } from './external-methods.ts';
import { askedAt } from './invoke.ts';

export class DesktopRepositoryService extends ExternalRepositoryMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new RepositoryCache();

  apply_fetched_repositories(reply: EncodedMessage): void {
    this.cache.applyFetchedRepositories(reply, askedAt(reply));
  }

  remove_repository(id: AnyId): void {
    this.cache.removeRepository(id);
  }
}
