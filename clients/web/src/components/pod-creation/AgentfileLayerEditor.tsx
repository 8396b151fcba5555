// Shows the agentfile layer of a new pod, or lets the user write it.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { useId, useMemo } from 'react';
import { Label } from '@/components/ui/Label.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { maskSecrets } from '@/lib/agentfile/agentfile-layer.ts';
import type { AgentfileCompletionContext } from '@/lib/agentfile/completion.ts';
import type { AgentRecord, ConfigField } from '@/lib/agents/agent-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { EnvBundleEntry } from './use-env-bundles.ts';

/**
 * The import sits inside a function, so loading this module doesn't load CodeMirror with it.
 */
const AgentfileCodeEditor = onDemand(
  () => import('./AgentfileCodeEditor.tsx'),
  <Skeleton className="h-30" />,
);

export interface AgentfileLayerEditorProps {
  /**
   * May be empty; then nothing is shown below the heading while raw mode is off.
   */
  generatedLayer: string;
  rawMode: boolean;
  /**
   * Passed to the code editor as it is, without the masking that the generated layer gets.
   */
  rawText: string;
  onRawModeChange: (on: boolean) => void;
  onRawTextChange: (text: string) => void;
  configFields?: readonly ConfigField[];
  agents?: readonly AgentRecord[];
  repositories?: readonly CachedRepository[];
  envBundles?: readonly EnvBundleEntry[];
  t: Translator;
}

/**
 * One shared array, so that the default keeps its identity. A literal `[]` in the parameter list
 * would be new on each render, and would defeat the memo of the completion context below.
 */
const NO_FIELDS: readonly ConfigField[] = [];

/**
 * The caller owns both the mode and the text. The switch only reports through `onRawModeChange`,
 * so filling `rawText` when raw mode is turned on is up to the caller.
 */
export function AgentfileLayerEditor({
  generatedLayer,
  rawMode,
  rawText,
  onRawModeChange,
  onRawTextChange,
  configFields = NO_FIELDS,
  agents,
  repositories,
  envBundles,
  t,
}: AgentfileLayerEditorProps) {
  const switchId = useId();
  const label = t('ide.createPod.agentfileLayer');
  // The code editor builds its extensions from this object's identity, so a new object makes it
  // reconfigure itself. The memo limits that to real changes of the four lists, which holds only
  // if the caller passes stable arrays. Entries are cut down to the fields listed here, and a list
  // that isn't given stays undefined.
  const completionContext = useMemo<AgentfileCompletionContext>(
    () => ({
      configFields,
      agents: agents?.map(({ slug, name }) => ({ slug, name })),
      repositories: repositories?.map(({ slug, name, default_branch }) => ({ slug, name, default_branch })),
      envBundles: envBundles?.map(({ name }) => ({ name })),
    }),
    [configFields, agents, repositories, envBundles],
  );

  // The generated layer is masked only for display, with the config fields passed along to
  // `maskSecrets`; the prop itself isn't changed.
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-4">
        <Label>{label}</Label>
        <span className="flex items-center gap-2">
          <Label htmlFor={switchId} className="font-normal text-muted-foreground text-xs">
            {t('ide.createPod.sourceMode')}
          </Label>
          <Switch id={switchId} checked={rawMode} onCheckedChange={onRawModeChange} />
        </span>
      </div>
      {rawMode ? (
        <AgentfileCodeEditor
          value={rawText}
          onChange={onRawTextChange}
          completionContext={completionContext}
          label={label}
        />
      ) : (
        generatedLayer && (
          <pre className="whitespace-pre-wrap break-words rounded-md bg-muted px-3 py-2 font-mono text-muted-foreground text-xs">
            {maskSecrets(generatedLayer, configFields)}
          </pre>
        )
      )}
    </div>
  );
}
