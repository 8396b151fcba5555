// The runners of the infrastructure page.
import { Server } from 'lucide-react';
import { InfraRunnerDetail } from '@/components/runners/detail/InfraRunnerDetail.tsx';
import { AddRunnerModal } from '@/components/shell/shell-dialogs.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { InfraSection } from './InfraSection.tsx';
import type { InfraSectionProps } from './section-props.ts';

/**
 * Defined outside the component to keep one identity. `InfraSection` has `fetch` among its
 * effect's dependencies, so a function made during render would start another load after each
 * render.
 */
const loadRunners = () => useRunnerStore.getState().ensureRunners({ fresh: true });

export function InfraRunnerSection(props: InfraSectionProps) {
  const t = useTranslations('runners');
  // Undefined while the list is empty. `InfraSection` tells by this whether to offer the add
  // button, and otherwise opens this runner when the address names none.
  const firstId = useRunners()[0]?.id;
  const { loading, fetched, failures } = useRunnerStore();
  // Reads the store when it is called, not at render. `commit` goes to the dialog as `onCreated`,
  // `close` as `onClose`, so creating a runner and dismissing the dialog take separate paths.
  const addRunner = useCtaModal(() => useRunnerStore.getState().fetchRunners());
  return (
    <>
      <InfraSection
        {...props}
        tab="runners"
        list={{ firstId, loading, fetched, failure: failures.list, fetch: loadRunners }}
        icon={<Server strokeWidth={1.25} />}
        texts={{
          title: t('emptyState.title'),
          description: t('emptyState.description'),
          add: t('addRunner'),
        }}
        onAdd={addRunner.open}
      >
        {/* By id: a view must not show one runner while its actions still go to another. */}
        {(id) => <InfraRunnerDetail key={id} runnerId={id} onBack={props.onBack} />}
      </InfraSection>
      <AddRunnerModal open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
    </>
  );
}
