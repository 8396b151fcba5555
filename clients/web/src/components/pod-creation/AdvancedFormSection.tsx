// The less common choices for a new pod.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useId } from 'react';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AdvancedOptions } from './AdvancedOptions.tsx';
import { AgentfileLayerEditor } from './AgentfileLayerEditor.tsx';
import { AgentSettings, BundleSelects } from './AgentOptions.tsx';
import { BranchInput } from './BranchInput.tsx';
import { PodRepositorySelect } from './PodRepositorySelect.tsx';
import { RunnerSelect } from './RunnerSelect.tsx';
import type { CreatePodFormState } from './use-create-pod-form.ts';

/**
 * Lays out the less common fields of the form for a new pod inside a collapsible section. The
 * values live in `form`: a control shows one of them and reports a change to the matching setter,
 * so this code has no state of its own. `rawLayerMode` divides the form in two. While it is off,
 * the bundle, repository, branch and agent choices are shown above the editor; while it is on,
 * they are gone and the editor remains with the raw text.
 */
const ALIAS_MAX_LENGTH = 100;

export interface AdvancedFormSectionProps {
  form: CreatePodFormState;
  runners: readonly CachedRunner[];
  repositories: readonly CachedRepository[];
  /**
   * Null when there is no runner to show as selected; the select then gets a null id.
   */
  selectedRunner: CachedRunner | null;
  /**
   * Hides the switch only. `form.perpetual` keeps its value, so whoever passes false has to see to
   * that value.
   */
  showPerpetual: boolean;
}

/**
 * The runner is read from `selectedRunner` but written through `form.setRunnerId`, so the caller
 * has to derive the one from the other. Otherwise a choice wouldn't show.
 */
export function AdvancedFormSection({
  form,
  runners,
  repositories,
  selectedRunner,
  showPerpetual,
}: AdvancedFormSectionProps) {
  const t = useTranslations();
  // Generated ids differ for each mounted form, so a label finds its own field even with two forms
  // on the page.
  const aliasId = useId();
  // Also the base of the description's id, which `aria-describedby` on the switch has to repeat
  // exactly.
  const perpetualId = useId();
  return (
    <AdvancedOptions t={t}>
      <div className="flex flex-col gap-2">
        <Label htmlFor={aliasId}>{t('ide.createPod.alias')}</Label>
        <Input
          id={aliasId}
          value={form.alias}
          onChange={(event) => form.setAlias(event.target.value)}
          placeholder={t('ide.createPod.aliasPlaceholder')}
          maxLength={ALIAS_MAX_LENGTH}
        />
      </div>
      {showPerpetual && (
        <div className="flex items-center justify-between gap-4">
          <div>
            <Label htmlFor={perpetualId}>{t('ide.createPod.perpetual')}</Label>
            <p id={`${perpetualId}-desc`} className="mt-1 text-muted-foreground text-xs">
              {t('ide.createPod.perpetualDescription')}
            </p>
          </div>
          <Switch
            id={perpetualId}
            checked={form.perpetual}
            onCheckedChange={form.setPerpetual}
            aria-describedby={`${perpetualId}-desc`}
          />
        </div>
      )}
      <RunnerSelect
        runners={runners}
        selectedRunnerId={selectedRunner?.id ?? null}
        onSelect={form.setRunnerId}
        t={t}
      />
      {!form.rawLayerMode && <LayerChoices form={form} repositories={repositories} />}
      <AgentfileLayerEditor
        generatedLayer={form.agentfileLayer}
        rawMode={form.rawLayerMode}
        rawText={form.rawLayerText}
        onRawModeChange={form.setRawLayerMode}
        onRawTextChange={form.setRawLayerText}
        configFields={form.config.fields}
        repositories={repositories}
        envBundles={form.envBundles}
        t={t}
      />
    </AdvancedOptions>
  );
}

/** What the agentfile layer is generated from, unless the user writes it by hand. */
function LayerChoices({ form, repositories }: Pick<AdvancedFormSectionProps, 'form' | 'repositories'>) {
  // Turning raw mode on unmounts these controls, but the choices in `form` aren't touched by that.
  const t = useTranslations();
  // The branch field needs a repository and appears only when one is selected. The test is against
  // null, so an id that is falsy would still count as selected.
  return (
    <>
      <BundleSelects
        envBundles={form.envBundles}
        loading={form.loadingBundles}
        credentialName={form.selectedCredentialName}
        onCredentialChange={form.setSelectedCredentialName}
        runtimeBundleNames={form.selectedRuntimeBundleNames}
        onRuntimeBundlesChange={form.setSelectedRuntimeBundleNames}
        t={t}
      />
      <PodRepositorySelect
        repositories={repositories}
        selectedRepositoryId={form.selectedRepository}
        onSelect={form.setSelectedRepository}
        t={t}
      />
      {form.selectedRepository !== null && (
        <BranchInput
          value={form.selectedBranch}
          onChange={form.setSelectedBranch}
          error={form.validationErrors.branch}
          t={t}
        />
      )}
      <AgentSettings config={form.config} agentSlug={form.selectedAgentSlug} t={t} />
    </>
  );
}
