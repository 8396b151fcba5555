// The user's defaults for an agent's settings in new pods.
import { ConfigForm } from '@/components/pod-creation/ConfigForm.tsx';
import { Button } from '@/components/ui/Button.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { useAgentRuntimeConfig } from './use-agent-runtime-config.ts';

/**
 * Shows the form for an agent's runtime settings with a button that saves them. Values, edits and
 * the saving state belong to the `runtime` hook result passed in: edits go to `change`, and
 * nothing is saved until the button calls `save`.
 */
export interface RuntimeConfigSectionProps {
  agentSlug: string;
  runtime: ReturnType<typeof useAgentRuntimeConfig>;
  t: Translator;
}

export function RuntimeConfigSection({ agentSlug, runtime, t }: RuntimeConfigSectionProps) {
  const { config, savingConfig, change, save } = runtime;
  // Covers both a missing config and one with an empty list of fields; below this, `config` is
  // known to be present.
  if (!config?.fields.length) {
    return <p className="text-muted-foreground">{t('settings.agentConfig.noConfigFields')}</p>;
  }
  return (
    <div className="flex flex-col items-start gap-4">
      <div className="w-full">
        <ConfigForm fields={config.fields} values={config.values} onChange={change} agentSlug={agentSlug} />
      </div>
      <Button type="button" size="sm" loading={savingConfig} onClick={() => void save()}>
        {t(savingConfig ? 'common.saving' : 'common.saveChanges')}
      </Button>
    </div>
  );
}
