// The state of a create-pod form: its draft, the agentfile layer that results from it, and sending.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useSave } from '@/components/ui/use-save.ts';
import { buildAgentfileLayer } from '@/lib/agentfile/agentfile-layer.ts';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { useFormDraft } from '@/lib/drafts/form-draft.ts';
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { whileOrgStays } from '@/lib/requests/latest-only.ts';
import type { ConfigValues } from './ConfigForm.tsx';
import { POD_MODE_PTY } from './interaction-modes.ts';
import { usePodCreationStore } from './last-choices.ts';
import {
  modeFor,
  supportedModesOf,
  type ValidationErrors,
  validatePodChoices,
  withLineFeeds,
} from './pod-choices.ts';
import { type SubmitOptions, submitCreatePod } from './submit-create-pod.ts';
import { useConfigOptions, withSettings } from './use-config-options.ts';
import { type ChosenBundles, useEnvBundles } from './use-env-bundles.ts';

interface Choices {
  selectedAgent: string | null;
  /** The agent is that of the last pod; the user hasn't chosen any yet. */
  agentWasRestored: boolean;
  /** Null lets the service choose. */
  runnerId: number | null;
  selectedRepository: number | null;
  selectedBranch: string;
  /** The repository for which the branch has been filled in or typed. */
  branchGivenFor: number | null;
  interactionMode: string;
  /** Null until the user chooses some for this agent. */
  bundles: ChosenBundles | null;
  /** The agent settings that the user has changed. */
  settings: ConfigValues;
  prompt: string;
  alias: string;
  perpetual: boolean;
  rawLayerMode: boolean;
  rawLayerText: string;
}

export interface CreatePodFormInputs {
  availableAgents: readonly AgentRecord[];
  repositories: readonly CachedRepository[];
  /** The ticket that the pod is for, and its repository. */
  ticketSlug?: string;
  ticketRepositoryId?: number;
  defaultPrompt: string;
  onSuccess?: (pod: CachedPod) => void;
  /** Called after `onSuccess`, if the form is still open. */
  onDone?: () => void;
  failedText: string;
}

export type CreatePodFormState = ReturnType<typeof useCreatePodForm>;

export function useCreatePodForm({
  availableAgents,
  repositories,
  ticketSlug,
  ticketRepositoryId,
  defaultPrompt,
  onSuccess,
  onDone,
  failedText,
}: CreatePodFormInputs) {
  const draft = useFormDraft<Choices>(`pod ${ticketSlug ?? ''}`, () => ({
    selectedAgent: null,
    agentWasRestored: false,
    runnerId: null,
    selectedRepository: null,
    selectedBranch: '',
    branchGivenFor: null,
    interactionMode: POD_MODE_PTY,
    bundles: null,
    settings: {},
    prompt: withLineFeeds(defaultPrompt),
    alias: '',
    perpetual: false,
    rawLayerMode: false,
    rawLayerText: '',
  }));
  const { values: choices, change, accept } = draft;
  const { saving, failure, save } = useSave();
  const [validationErrors, setValidationErrors] = useState<ValidationErrors>({});

  const agent = availableAgents.find(({ slug }) => slug === choices.selectedAgent);
  const selectedAgent = agent?.slug ?? null;
  const repository = repositories.find(({ id }) => id === choices.selectedRepository);
  const bundles = useEnvBundles(selectedAgent, choices.bundles, (chosen) => change({ bundles: chosen }));
  const options = useConfigOptions(null, selectedAgent);
  const { settings } = choices;
  const config = useMemo(() => withSettings(options, settings), [options, settings]);
  const updateConfig = useCallback(
    (name: string, value: unknown) =>
      change((current) => ({ settings: { ...current.settings, [name]: value } })),
    [change],
  );

  const chooseAgent = (slug: string | null, agentWasRestored: boolean) => {
    const next = availableAgents.find((candidate) => candidate.slug === slug);
    change({
      selectedAgent: slug,
      agentWasRestored,
      bundles: null,
      settings: {},
      interactionMode: modeFor(next, choices.interactionMode),
    });
    if (slug) setValidationErrors(({ agent: _answered, ...others }) => others);
  };
  const setSelectedRepository = (id: number | null) =>
    change({ selectedRepository: id, branchGivenFor: null, ...(id === null && { selectedBranch: '' }) });

  // Choosing a runner that doesn't offer the agent clears the choice. A restored draft waits for the list of agents.
  const agentIsGone = choices.selectedAgent !== null && availableAgents.length > 0 && !agent;
  useEffect(() => {
    if (agentIsGone) {
      change({ selectedAgent: null, bundles: null, settings: {}, interactionMode: POD_MODE_PTY });
    }
  }, [agentIsGone, change]);

  // The default branch is filled in once for each repository, as soon as the list has it; a typed branch stays.
  const defaultBranch = repository?.default_branch;
  const needsBranch = repository !== undefined && choices.branchGivenFor !== repository.id;
  useEffect(() => {
    if (!needsBranch) return;
    change((current) => ({
      branchGivenFor: current.selectedRepository,
      selectedBranch: defaultBranch || current.selectedBranch,
    }));
  }, [needsBranch, defaultBranch, change]);

  usePrefsAutoFill({
    availableAgents,
    repositories,
    ticketRepositoryId,
    hasAgent: agent !== undefined,
    hasRepository: choices.selectedRepository !== null,
    restoreAgent: (slug) => chooseAgent(slug, true),
    chooseRepository: (id, branch) =>
      change({ selectedRepository: id, branchGivenFor: null, selectedBranch: branch }),
  });

  const { envBundles, loadingBundles, selectedCredentialName, selectedRuntimeBundleNames } = bundles;
  const { interactionMode, prompt, selectedBranch, rawLayerMode, rawLayerText } = choices;
  const configValues = config.config;
  const repositorySlug = repository?.slug;
  const generatedLayer = useMemo(
    () =>
      buildAgentfileLayer({
        interactionMode,
        credentialBundleName: selectedCredentialName,
        runtimeBundleNames: selectedRuntimeBundleNames,
        prompt,
        configValues,
        repositorySlug,
        branchName: selectedBranch,
      }),
    [
      interactionMode,
      selectedCredentialName,
      selectedRuntimeBundleNames,
      prompt,
      configValues,
      repositorySlug,
      selectedBranch,
    ],
  );
  const agentfileLayer = rawLayerMode ? rawLayerText : generatedLayer;

  const validate = (): boolean => {
    const errors = validatePodChoices({
      agentSlug: selectedAgent,
      repositoryId: choices.selectedRepository,
      branch: selectedBranch,
    });
    setValidationErrors(errors);
    return Object.keys(errors).length === 0;
  };

  const submit = async (runnerId: number | null, options: SubmitOptions): Promise<CachedPod | undefined> => {
    if (!validate() || !selectedAgent || loadingBundles || config.loading) return undefined;
    const isSameOrg = whileOrgStays();
    return save(
      async (turn, draftId) => {
        const submission = {
          selectedAgent,
          alias: choices.alias,
          perpetual: choices.perpetual,
          selectedRunnerId: runnerId,
          agentfileLayer,
          options,
        };
        const { pod, warning } = await submitCreatePod(submission, draftId);
        accept();
        // A user who has chosen another organisation meanwhile finds the pod on coming back.
        if (!isSameOrg()) return pod;
        usePodCreationStore.getState().setLastChoices({
          lastAgentSlug: selectedAgent,
          lastRepositoryId: choices.selectedRepository,
          lastCredentialName: selectedCredentialName,
          lastRuntimeBundleNames: [...selectedRuntimeBundleNames],
          lastBranchName: selectedBranch || null,
        });
        // The dialog closes now, so the service's warning is shown by a toast, long enough to be read.
        if (warning) toast.warning(warning, { duration: 8000 });
        onSuccess?.(pod);
        if (turn.newest()) onDone?.();
        return pod;
      },
      (error, turn) => {
        console.error('Failed to create pod:', error);
        const reason = getErrorMessageOr(error, '');
        // The user may have closed the dialog, and waits for the pod.
        if (!turn.newest()) toast.error(failedText, { description: reason });
        return reason || failedText;
      },
    );
  };

  return {
    ...choices,
    selectedAgent,
    selectedAgentSlug: selectedAgent ?? '',
    supportedModes: supportedModesOf(agent),
    envBundles,
    loadingBundles,
    selectedCredentialName,
    selectedRuntimeBundleNames,
    config: { ...config, updateConfig },
    /** Before that, a pod could start with another agent's credentials and settings. */
    isReady: selectedAgent !== null && !loadingBundles && !config.loading,
    agentfileLayer,
    loading: saving,
    error: failure ?? null,
    validationErrors,
    setSelectedAgent: (slug: string | null) => chooseAgent(slug, false),
    setRunnerId: (runnerId: number | null) => change({ runnerId }),
    setSelectedRepository,
    setSelectedBranch: (branch: string) =>
      change({ selectedBranch: branch, branchGivenFor: choices.selectedRepository }),
    setSelectedCredentialName: bundles.setSelectedCredentialName,
    setSelectedRuntimeBundleNames: bundles.setSelectedRuntimeBundleNames,
    setInteractionMode: (mode: string) => change({ interactionMode: mode }),
    setPrompt: (text: string) => change({ prompt: withLineFeeds(text) }),
    setAlias: (alias: string) => change({ alias }),
    setPerpetual: (perpetual: boolean) => change({ perpetual }),
    /** The source starts with the layer generated from the choices, unless the user has written one before. */
    setRawLayerMode: (on: boolean) =>
      change({ rawLayerMode: on, ...(on && !rawLayerText && { rawLayerText: generatedLayer }) }),
    setRawLayerText: (text: string) => change({ rawLayerText: text }),
    validate,
    submit,
  };
}

interface AutoFillInputs {
  availableAgents: readonly AgentRecord[];
  repositories: readonly CachedRepository[];
  ticketRepositoryId: number | undefined;
  hasAgent: boolean;
  hasRepository: boolean;
  restoreAgent: (slug: string) => void;
  chooseRepository: (id: number, branch: string) => void;
}

/**
 * Fills in the agent of the last pod, and its repository or the ticket's: once for each opening of the dialog, when the
 * lists have been loaded. An agent or repository that is no longer offered isn't filled in.
 */
function usePrefsAutoFill(inputs: AutoFillInputs): void {
  const latest = useRef(inputs);
  latest.current = inputs;
  const agentRestored = useRef(false);
  const hasAgents = inputs.availableAgents.length > 0;
  const hasRepositories = inputs.repositories.length > 0;

  useEffect(() => {
    if (!hasAgents || agentRestored.current) return;
    agentRestored.current = true;
    const { availableAgents, hasAgent, restoreAgent } = latest.current;
    if (hasAgent) return;
    const { lastAgentSlug } = usePodCreationStore.getState();
    if (availableAgents.some(({ slug }) => slug === lastAgentSlug)) restoreAgent(lastAgentSlug!);
  }, [hasAgents]);

  useEffect(() => {
    const { repositories, ticketRepositoryId, hasRepository, chooseRepository } = latest.current;
    if (!hasRepositories || hasRepository) return;
    const { lastRepositoryId, lastBranchName } = usePodCreationStore.getState();
    const restored = repositories.find(({ id }) => id === lastRepositoryId)?.id;
    const repositoryId = ticketRepositoryId ?? restored;
    if (repositoryId !== undefined) chooseRepository(repositoryId, lastBranchName ?? '');
  }, [hasRepositories]);
}
