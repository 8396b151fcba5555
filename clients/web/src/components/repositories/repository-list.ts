// Filters the repositories of the side panel, and gives the address of each at its hosting service.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';

/** Repositories of other services are listed under "all". */
export const PROVIDER_FILTER_VALUES = ['all', 'github', 'gitlab', 'gitee'] as const;

export type ProviderFilter = (typeof PROVIDER_FILTER_VALUES)[number];

export function listedRepositories(
  repositories: readonly CachedRepository[],
  search: string,
  provider: ProviderFilter,
): CachedRepository[] {
  const matches = searchFor(search);
  return repositories.filter(
    ({ name, slug, provider_type }) =>
      (provider === 'all' || provider_type === provider) && matches(name, slug),
  );
}

export function providerPage(repository: Pick<CachedRepository, 'provider_base_url' | 'slug'>): string {
  return `${repository.provider_base_url.replace(/\/$/, '')}/${repository.slug}`;
}
