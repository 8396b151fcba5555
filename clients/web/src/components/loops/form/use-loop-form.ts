// The state of the loop dialog: its draft, the data for its choices, and saving.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { toast } from 'sonner';
import type { ConfigValues } from '@/components/pod-creation/ConfigForm.tsx';
import { useConfigOptions, withSettings } from '@/components/pod-creation/use-config-options.ts';
import { usePodCreationData } from '@/components/pod-creation/use-pod-creation-data.ts';
import { useSave } from '@/components/ui/use-save.ts';
import { useFormDraft } from '@/lib/drafts/form-draft.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getLoop, type LoopInput } from '@/lib/loops/loop-client.ts';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { withChangedValues } from '@/lib/requests/changed-fields.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import {
  bundleNames,
  changesOf,
  formOf,
  inputOf,
  isComplete,
  type LoopForm,
  savedBundles,
  withChangedBundles,
  withTextsOf,
} from './loop-form.ts';
import { useLoopEnvBundles } from './use-loop-env-bundles.ts';

export interface LoopFormOptions {
  /** The loop to edit, as it was when the dialog opened; a new one without it. */
  editLoop: CachedLoop | undefined;
  /** Called with the new loop, and without one after an edit. */
  onCreated: (loop?: CachedLoop) => void;
}

export type LoopFormState = ReturnType<typeof useLoopForm>;

export function useLoopForm({ editLoop, onCreated }: LoopFormOptions) {
  const t = useTranslations();
  const [saved] = useState(editLoop);
  const [opened] = useState(() => formOf(saved));
  const draft = useFormDraft<LoopForm>(`loop ${saved?.slug ?? ''}`, opened);
  const { values: written, change: changeDraft, accept } = draft;
  const { saving, failure, save } = useSave();
  const hasSavedAgent = saved !== undefined && written.agentSlug === opened.agentSlug;

  const bundles = useLoopEnvBundles(written.agentSlug);
  const { envBundles } = bundles;
  const knowsBundles = !bundles.loadingBundles && !bundles.failed;
  const savedChoice = savedBundles(saved?.used_env_bundles ?? [], envBundles);
  const ownChoice = knowsBundles ? savedBundles(bundleNames(written), envBundles) : written;
  const shownChoice = written.hasChosenBundles ? ownChoice : savedChoice;
  const form = { ...written, ...shownChoice };
  /** The values with which the form started. An edit sends the differences. */
  const start = hasSavedAgent ? { ...opened, ...savedChoice } : opened;

  const change = (fields: Partial<LoopForm>) => {
    const choosesBundles = 'credentialName' in fields || 'runtimeBundleNames' in fields;
    // Changing one bundle keeps the others that are shown.
    changeDraft({ ...(choosesBundles && { ...shownChoice, hasChosenBundles: true }), ...fields });
  };

  const data = usePodCreationData(true);
  const { runners, repositories, availableAgents, setSelectedRunnerId } = data;
  useEffect(() => setSelectedRunnerId(form.runnerId), [form.runnerId, setSelectedRunnerId]);
  const agentIsGone =
    availableAgents.length > 0 &&
    form.agentSlug !== null &&
    !availableAgents.some(({ slug }) => slug === form.agentSlug);
  useEffect(() => {
    if (agentIsGone) changeDraft({ ...FOR_ANOTHER_AGENT, agentSlug: null });
  }, [agentIsGone, changeDraft]);

  const options = useConfigOptions(form.runnerId, form.agentSlug);
  const savedSettings = hasSavedAgent ? saved.config_overrides : undefined;
  /** The agent's settings as they were before the user changed any. */
  const openedConfig = useMemo(() => withSettings(options, savedSettings), [options, savedSettings]);
  const { settings } = written;
  const config = useMemo(() => withSettings(openedConfig, settings), [openedConfig, settings]);
  const hasChangedConfig = Object.keys(settings).length > 0;
  const updateConfig = useCallback(
    (name: string, value: unknown) =>
      changeDraft((current) => ({ settings: { ...current.settings, [name]: value } })),
    [changeDraft],
  );

  const setAgentSlug = (agentSlug: string | null) => change({ ...FOR_ANOTHER_AGENT, agentSlug });
  const setRepositoryId = (repositoryId: number | null) => {
    const chosen = repositories.find(({ id }) => id === repositoryId);
    change({ repositoryId, branch: repositoryId === null ? '' : chosen?.default_branch || form.branch });
  };

  const input = async (): Promise<LoopInput> => {
    if (!saved) {
      const hasConfig = Object.keys(config.config).length > 0;
      return { ...inputOf(form), config_overrides: hasConfig ? settingsOf(config.config) : undefined };
    }
    // Texts, bundles and settings are sent as a whole: changes that colleagues made since the dialog opened are kept.
    const latest = await getLoop(currentOrgSlug(), saved.slug);
    const changes = withTextsOf(latest, changesOf(start, form), opened);
    if (!hasSavedAgent) {
      // Another agent has bundles and settings of its own: none of the former agent's are sent.
      if (knowsBundles) changes.used_env_bundles = inputOf(form).used_env_bundles;
      if (!config.loading) changes.config_overrides = settingsOf(config.config);
      return changes;
    }
    // The form tells the user that the loop keeps the bundles that it has.
    if (bundles.failed) delete changes.used_env_bundles;
    // The loop may have another agent by now, for which neither is meant.
    if (latest.agent_slug !== saved.agent_slug) return { ...changes, used_env_bundles: undefined };
    if (changes.used_env_bundles) {
      const latestBundles = savedBundles(latest.used_env_bundles, envBundles);
      changes.used_env_bundles = withChangedBundles(latestBundles, start, form);
    }
    if (hasChangedConfig) {
      const known = { ...config.config, ...latest.config_overrides };
      changes.config_overrides = settingsOf(withChangedValues(known, openedConfig.config, config.config));
    }
    return changes;
  };

  const submit = async () => {
    if (!isComplete(form)) return;
    const { createLoop, updateLoop } = useLoopStore.getState();
    await save(
      async (turn, draftId) => {
        let created: CachedLoop | undefined;
        if (saved) await updateLoop(saved.slug, input());
        else created = (await createLoop(await input(), draftId)).loop;
        accept();
        toast.success(t(saved ? 'loops.updated' : 'loops.created'));
        // If the user has closed the dialog meanwhile, the new loop isn't opened.
        if (turn.wanted()) onCreated(created);
      },
      (error) => {
        console.error('Failed to save loop:', error);
        const reason = refusalReason(error, t, t('common.error'));
        toast.error(t(saved ? 'loops.updateFailed' : 'loops.createFailed'), { description: reason });
        return reason;
      },
    );
  };

  return {
    form,
    change,
    isEdit: saved !== undefined,
    isChanged: hasChangedConfig || Object.keys(changesOf(start, form)).length > 0,
    isComplete: isComplete(form),
    loading: saving,
    error: failure,
    submit,
    setAgentSlug,
    setRepositoryId,
    data,
    runners,
    repositories,
    bundles,
    config: { ...config, updateConfig },
  };
}

const settingsOf = (values: ConfigValues) => ({ ...values }) as LoopInput['config_overrides'];

/** Each agent has bundles and settings of its own. */
const FOR_ANOTHER_AGENT = { hasChosenBundles: false, settings: {} };
