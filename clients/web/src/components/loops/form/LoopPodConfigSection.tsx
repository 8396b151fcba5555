// With what the pod of each run starts: where it runs, its environment bundles, its repository, its agent's settings.
import { AdvancedOptions } from '@/components/pod-creation/AdvancedOptions.tsx';
import { BranchInput } from '@/components/pod-creation/BranchInput.tsx';
import { ConfigForm } from '@/components/pod-creation/ConfigForm.tsx';
import { CredentialBundleSelect } from '@/components/pod-creation/CredentialBundleSelect.tsx';
import { EnvBundleMultiSelect } from '@/components/pod-creation/EnvBundleMultiSelect.tsx';
import { PodRepositorySelect } from '@/components/pod-creation/PodRepositorySelect.tsx';
import { RunnerSelect } from '@/components/pod-creation/RunnerSelect.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRunners } from '@/lib/runners/runner-store.ts';
import type { LoopFormState } from './use-loop-form.ts';

export function LoopPodConfigSection({ state }: { state: LoopFormState }) {
  const t = useTranslations();
  const { form, change, data, config, repositories } = state;
  const known = useRunners();
  // A loop keeps a runner that is offline, and a repository that is gone, until somebody chooses another one.
  const isOnline = form.runnerId === null || data.runners.some(({ id }) => id === form.runnerId);
  const isListed = form.repositoryId === null || repositories.some(({ id }) => id === form.repositoryId);
  const offline = isOnline ? [] : known.filter(({ id }) => id === form.runnerId);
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
      {config.loading ? (
        <output className="flex items-center gap-2 text-control text-muted-foreground">
          <Spinner size="sm" />
          {t('ide.createPod.loadingPlugins')}
        </output>
      ) : (
        config.fields.length > 0 && (
          <div className="flex flex-col gap-2">
            <Label>{t('ide.createPod.pluginConfig')}</Label>
            <ConfigForm
              fields={config.fields}
              values={config.config}
              onChange={config.updateConfig}
              agentSlug={form.agentSlug ?? ''}
            />
          </div>
        )
      )}
    </AdvancedOptions>
  );
}

function BundleChoices({ state: { form, change, bundles, isEdit } }: { state: LoopFormState }) {
  const t = useTranslations();
  const { envBundles, loadingBundles } = bundles;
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
    <>
      <CredentialBundleSelect
        bundles={envBundles.filter(({ kind }) => kind === 'credential')}
        selectedBundleName={form.credentialName}
        onSelect={(credentialName) => change({ credentialName })}
        loading={loadingBundles}
        t={t}
      />
      <EnvBundleMultiSelect
        bundles={envBundles.filter(({ kind }) => kind === 'runtime')}
        selectedBundleNames={form.runtimeBundleNames}
        onChange={(runtimeBundleNames) => change({ runtimeBundleNames })}
        loading={loadingBundles}
        t={t}
      />
    </>
  );
}
