// Every ticket needs a repository: while the organisation has none, a way to the first one.
import { useOrganizationSlug } from '@/components/shell/use-organization-slug.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';

/**
 * Shows a link to the repositories tab once the list is fetched and holds no active repository. It
 * only reads the store and starts no request itself.
 */
export function NoRepositoriesHint() {
  const t = useTranslations('repositories');
  const orgSlug = useOrganizationSlug();
  const fetched = useRepositoryStore((state) => state.fetched);
  const hasAny = useRepositories().some(({ is_active }) => is_active);
  // Before the first fetch an empty list proves nothing, so the hint stays away instead of
  // flashing up. Inactive repositories don't count.
  if (!fetched || hasAny) return null;
  return (
    <p className="flex flex-wrap gap-x-2 text-muted-foreground text-xs">
      {t('emptyState.title')}
      <Link
        href={`/${orgSlug}/infra?tab=repositories`}
        className="focus-ring rounded-sm font-medium text-primary hover:underline"
      >
        {t('import')}
      </Link>
    </p>
  );
}
