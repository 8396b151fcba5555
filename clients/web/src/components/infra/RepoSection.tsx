// The repositories of the infrastructure page.
import { FolderGit2 } from 'lucide-react';
import { InfraRepositoryDetail } from '@/components/repositories/detail/InfraRepositoryDetail.tsx';
import { ImportRepositoryModal } from '@/components/shell/shell-dialogs.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { InfraSection } from './InfraSection.tsx';
import type { InfraSectionProps } from './section-props.ts';

/** A screen of its own, although the page stays when the user opens another repository. */
const OneRepository = asScreen(InfraRepositoryDetail);

/**
 * Must stay outside the component: the effect in `InfraSection` runs again whenever `fetch`
 * changes identity, and an inline function would change with each render.
 */
const loadRepositories = () => useRepositoryStore.getState().ensureRepositories({ fresh: true });

/**
 * Connects the repository store to `InfraSection`, which decides between spinner, error, empty
 * state and detail view. The import dialog is rendered beside the section, so it stays mounted
 * whichever of these is on show.
 */
export function RepoSection(props: InfraSectionProps) {
  const t = useTranslations('repositories');
  // The repository that opens when the address has no valid id; undefined when the list is empty.
  const firstId = useRepositories()[0]?.id;
  // This store calls its flag `isLoading`; it is passed on below as `loading`, the name that
  // `SectionList` expects.
  const { isLoading, fetched, failures } = useRepositoryStore();
  const importRepository = useCtaModal(() => useRepositoryStore.getState().fetchRepositories());
  // A second way to load, besides the effect in `InfraSection`: that one asks for `fresh` data
  // when the section opens or the organisation changes, this one for a `silent` load on renewal.
  useRenewal(() => useRepositoryStore.getState().ensureRepositories({ silent: true }), { onReturn: true });
  return (
    <>
      <InfraSection
        {...props}
        tab="repositories"
        list={{ firstId, loading: isLoading, fetched, failure: failures.list, fetch: loadRepositories }}
        icon={<FolderGit2 strokeWidth={1.25} />}
        texts={{
          title: t('emptyState.title'),
          description: t('emptyState.description'),
          add: t('import'),
        }}
        onAdd={importRepository.open}
      >
        {/* By id: a view must not show one repository while its actions still go to another. */}
        {(id) => <OneRepository key={id} repositoryId={id} onBack={props.onBack} />}
      </InfraSection>
      <ImportRepositoryModal
        open={importRepository.isOpen}
        onClose={importRepository.close}
        onImported={importRepository.commit}
      />
    </>
  );
}
