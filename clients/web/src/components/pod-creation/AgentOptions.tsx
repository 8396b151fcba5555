// The choices for the agent of a pod or a loop: credentials, runtime bundles and settings.
import { Label } from '@/components/ui/Label.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { ConfigForm } from './ConfigForm.tsx';
import { CredentialBundleSelect } from './CredentialBundleSelect.tsx';
import { EnvBundleMultiSelect } from './EnvBundleMultiSelect.tsx';
import type { ConfigOptions } from './use-config-options.ts';
import type { EnvBundleEntry } from './use-env-bundles.ts';

/**
 * Offers the bundles and the settings for an agent, in two components that a form can place
 * separately. Both are controlled: values come in through props and changes go out through
 * callbacks. One list of bundles serves two selects, divided by `kind`, while the settings appear
 * once their fields have been loaded.
 */
export interface BundleSelectsProps {
  envBundles: readonly EnvBundleEntry[];
  loading: boolean;
  /**
   * Bundles are chosen by name, not by id: one credential here, a list of runtime bundles below.
   */
  credentialName: string;
  onCredentialChange: (name: string) => void;
  runtimeBundleNames: readonly string[];
  onRuntimeBundlesChange: (names: readonly string[]) => void;
  t: Translator;
}

/**
 * A bundle whose kind is neither 'credential' nor 'runtime' appears in neither select.
 */
export function BundleSelects({ envBundles, loading, t, ...choice }: BundleSelectsProps) {
  return (
    <>
      <CredentialBundleSelect
        bundles={envBundles.filter(({ kind }) => kind === 'credential')}
        selectedBundleName={choice.credentialName}
        onSelect={choice.onCredentialChange}
        loading={loading}
        t={t}
      />
      <EnvBundleMultiSelect
        bundles={envBundles.filter(({ kind }) => kind === 'runtime')}
        selectedBundleNames={choice.runtimeBundleNames}
        onChange={choice.onRuntimeBundlesChange}
        loading={loading}
        t={t}
      />
    </>
  );
}

export interface AgentSettingsProps {
  /**
   * The values are in `config.config`; a change goes out as one field's name and its new value.
   */
  config: ConfigOptions & { updateConfig: (name: string, value: unknown) => void };
  agentSlug: string;
  t: Translator;
}

export function AgentSettings({ config, agentSlug, t }: AgentSettingsProps) {
  // Checked before the number of fields, so that a list that is still empty while loading shows
  // the spinner instead of nothing.
  if (config.loading) {
    return (
      <output className="flex items-center gap-2 text-control text-muted-foreground">
        <Spinner size="sm" />
        {t('ide.createPod.loadingPlugins')}
      </output>
    );
  }
  // Leaves out the heading too, for an agent without settings.
  if (config.fields.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <Label>{t('ide.createPod.pluginConfig')}</Label>
      <ConfigForm
        fields={config.fields}
        values={config.config}
        onChange={config.updateConfig}
        agentSlug={agentSlug}
      />
    </div>
  );
}
