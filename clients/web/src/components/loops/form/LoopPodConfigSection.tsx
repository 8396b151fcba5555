// What the pod of each run starts with: its runner, its environment bundles, its repository and its agent's settings.
import { AdvancedOptions } from '@/components/pod-creation/AdvancedOptions.tsx';
import { AgentSettings, BundleSelects } from '@/components/pod-creation/AgentOptions.tsx';
import { BranchInput } from '@/components/pod-creation/BranchInput.tsx';
import { PodRepositorySelect } from '@/components/pod-creation/PodRepositorySelect.tsx';
import { RunnerSelect } from '@/components/pod-creation/RunnerSelect.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRunners } from '@/lib/runners/runner-store.ts';
import type { LoopFormState } from './use-loop-form.ts';

/**
 * Renders the advanced part of the loop dialog from the state that useLoopForm returns. Runner,
 * branch and bundle edits go back through its change function, while the repository goes through
 * setRepositoryId, which sets the branch along with it. Before the lists reach their selects, the
 * loop's current runner and repository are added where they are absent.
 */
export function LoopPodConfigSection({ state }: { state: LoopFormState }) {
  const t = useTranslations();
  const { form, change, data, config, repositories } = state;
  const known = useRunners();
  // A loop keeps an offline runner and a deleted repository until the user chooses another one.
  const isOnline = form.runnerId === null || data.runners.some(({ id }) => id === form.runnerId);
  const isListed = form.repositoryId === null || repositories.some(({ id }) => id === form.repositoryId);
  // An id that the runner store doesn't know either adds nothing here.
  const offline = isOnline ? [] : known.filter(({ id }) => id === form.runnerId);
  // The id is never null here, since null counts as listed. With no record to take a slug from,
  // repository 7 is shown as "#7".
  const unlisted = isListed ? [] : [{ id: form.repositoryId!, slug: `#${form.repositoryId}` }];
  return (
    <AdvancedOptions t={t}>
      <RunnerSelect
        runners={[...data.runners, ...offline]}
        selectedRunnerId={form.runnerId}
        onSelect={(runnerId) => change({ runnerId })}
        t={t}
      />
      <BundleChoices state={state} />
      <PodRepositorySelect
        repositories={[...repositories, ...unlisted]}
        selectedRepositoryId={form.repositoryId}
        onSelect={state.setRepositoryId}
        t={t}
      />
      {form.repositoryId !== null && (
        <BranchInput value={form.branch} onChange={(branch) => change({ branch })} t={t} />
      )}
      <AgentSettings config={config} agentSlug={form.agentSlug ?? ''} t={t} />
    </AdvancedOptions>
  );
}

/**
 * The form passed in already holds the bundles to show: the saved loop's until the user chooses,
 * then the user's own.
 */
function BundleChoices({ state: { form, change, bundles, isEdit } }: { state: LoopFormState }) {
  const t = useTranslations();
  const { envBundles, loadingBundles } = bundles;
  // This comes before the selects, because a failed load also ends loadingBundles, and an empty
  // list would look like an agent without bundles.
  if (bundles.failed) {
    return (
      <ErrorState
        size="compact"
        what="envBundles"
        description={isEdit && t('loops.keepsBundles')}
        onRetry={bundles.reload}
      />
    );
  }
  return (
    <BundleSelects
      envBundles={envBundles}
      loading={loadingBundles}
      credentialName={form.credentialName}
      onCredentialChange={(credentialName) => change({ credentialName })}
      runtimeBundleNames={form.runtimeBundleNames}
      onRuntimeBundlesChange={(runtimeBundleNames) => change({ runtimeBundleNames })}
      t={t}
    />
  );
}
