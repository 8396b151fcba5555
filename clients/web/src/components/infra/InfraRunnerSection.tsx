// The runners of the infrastructure page: the chosen one, the first one, or the way to add one.
import { Plus, Server } from 'lucide-react';
import { useCallback, useEffect } from 'react';
import { InfraRunnerDetail } from '@/components/runners/detail/InfraRunnerDetail.tsx';
import { AddRunnerModal } from '@/components/shell/shell-dialogs.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import type { InfraSectionProps } from './section-props.ts';
import { useAutoSelectFirst } from './use-auto-select-first.ts';

const loadRunners = () => useRunnerStore.getState().fetchRunners();

export function InfraRunnerSection(props: InfraSectionProps) {
  const { orgSlug, idMissing } = props;
  const router = useRouter();
  const currentOrg = useCurrentOrg()?.slug;
  const firstId = useRunners()[0]?.id;
  const { loading, fetched } = useRunnerStore();
  const addRunner = useCtaModal(loadRunners);

  useEffect(() => {
    if (currentOrg) void loadRunners();
  }, [currentOrg]);

  const choose = useCallback(
    (id: number) => router.replace(`/${orgSlug}/infra?tab=runners&id=${id}`),
    [router, orgSlug],
  );
  useAutoSelectFirst(firstId, idMissing, loading, fetched, choose);

  return (
    <>
      <SectionBody {...props} isEmpty={firstId === undefined} onAdd={addRunner.open} />
      <AddRunnerModal open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
    </>
  );
}

interface SectionBodyProps extends InfraSectionProps {
  isEmpty: boolean;
  onAdd: () => void;
}

function SectionBody({ selectedId, idMissing, onBack, isEmpty, onAdd }: SectionBodyProps) {
  const t = useTranslations('runners');
  const { loading, fetched, error } = useRunnerStore();
  if (isEmpty && loading) return <CenteredSpinner className="h-60" />;
  if (isEmpty && idMissing) {
    // An empty list says nothing before it was read.
    if (!fetched && error)
      return (
        <ErrorState
          size="full"
          title="The runners could not be loaded"
          description={error}
          onRetry={loadRunners}
        />
      );
    if (!fetched) return <CenteredSpinner className="h-60" />;
    return (
      <EmptyState
        size="full"
        icon={<Server strokeWidth={1.25} />}
        title={t('emptyState.title')}
        description={t('emptyState.description')}
        actions={
          <Button onClick={onAdd}>
            <Plus />
            {t('addRunner')}
          </Button>
        }
      />
    );
  }
  if (Number.isNaN(selectedId)) return null;
  // Another runner gets a view of its own: none shows one runner while it acts on another.
  return <InfraRunnerDetail key={selectedId} runnerId={selectedId} onBack={onBack} />;
}
