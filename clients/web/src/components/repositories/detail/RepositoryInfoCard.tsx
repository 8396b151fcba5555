// Facts about a repository and its hosting service.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { Card } from '@/components/ui/Card.tsx';
import { Fact, Facts } from '@/components/ui/RailSection.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { localMoment } from '@/lib/time/local-moment.ts';

/**
 * Shows a repository's record as two read-only cards, one for its own facts and one for the
 * service that hosts it. Both get the whole record as a prop and keep no state, so a new record
 * from above is simply drawn again. Clone addresses are left out when there are none, while a
 * missing ticket prefix shows as a dash.
 */
export function RepositoryInfoCard({ repository }: { repository: CachedRepository }) {
  // Scoped to "repositories" because the status needs texts from two levels: "detail.active" and
  // "inactive".
  const t = useTranslations('repositories');
  const { http_clone_url, ssh_clone_url, is_active } = repository;
  return (
    <Card title={t('detail.repoDetails')}>
      <Facts className="[&_dt]:w-28">
        <Fact label={t('detail.name')}>{repository.name}</Fact>
        <Fact label={t('detail.slug')}>{repository.slug}</Fact>
        {http_clone_url && (
          <Fact label={t('detail.httpCloneUrl')} mono>
            {http_clone_url}
          </Fact>
        )}
        {ssh_clone_url && (
          <Fact label={t('detail.sshCloneUrl')} mono>
            {ssh_clone_url}
          </Fact>
        )}
        <Fact label={t('detail.defaultBranch')} mono>
          {repository.default_branch}
        </Fact>
        <Fact label={t('detail.ticketPrefix')}>{repository.ticket_prefix || '-'}</Fact>
        <Fact label={t('detail.status')}>
          <StateTag tone={is_active ? 'success' : 'neutral'}>
            {t(is_active ? 'detail.active' : 'inactive')}
          </StateTag>
        </Fact>
        <Fact label={t('detail.created')}>{localMoment(repository.created_at)}</Fact>
      </Facts>
    </Card>
  );
}

/**
 * The type and the visibility are capitalised by CSS alone, so "github" appears as "Github" while
 * the value stays as it is. The spans are inline-block because first-letter has no effect on plain
 * inline elements.
 */
export function RepositoryGitProviderCard({ repository }: { repository: CachedRepository }) {
  // One level deeper than in the card above: t('type') reads "repositories.detail.type".
  const t = useTranslations('repositories.detail');
  return (
    <Card title={t('gitProvider')}>
      <Facts className="[&_dt]:w-28">
        <Fact label={t('type')}>
          <span className="inline-block first-letter:uppercase">{repository.provider_type}</span>
        </Fact>
        <Fact label={t('baseUrl')}>{repository.provider_base_url}</Fact>
        <Fact label={t('visibility')}>
          <span className="inline-block first-letter:uppercase">{repository.visibility}</span>
        </Fact>
      </Facts>
    </Card>
  );
}
