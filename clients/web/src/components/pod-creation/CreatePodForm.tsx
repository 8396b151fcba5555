// The form to create a pod.
import { useEffect, useId, useState } from 'react';
import { AddRunnerDialog } from '@/components/runners/AddRunnerDialog.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AdvancedFormSection } from './AdvancedFormSection.tsx';
import { AgentSelect } from './AgentSelect.tsx';
import { type CreatePodFormConfig, mergeConfig } from './create-pod-config.ts';
import { InteractionModeToggle } from './InteractionModeToggle.tsx';
import { PromptInput } from './PromptInput.tsx';
import { estimateWorkspaceTerminalSize } from './terminal-size.ts';
import { useCreatePodForm } from './use-create-pod-form.ts';
import { usePodCreationData } from './use-pod-creation-data.ts';

export interface CreatePodFormProps {
  config: CreatePodFormConfig;
  /** While false, the form isn't rendered and keeps no state. */
  enabled?: boolean;
  className?: string;
}

export function CreatePodForm({ enabled = true, ...form }: CreatePodFormProps) {
  return enabled && <EnabledForm {...form} />;
}

function EnabledForm({ config, className }: Omit<CreatePodFormProps, 'enabled'>) {
  const t = useTranslations();
  const { scenario, context, promptGenerator, promptPlaceholder, onSuccess, onDone, onError, onCancel } =
    mergeConfig(config);
  const [defaultPrompt] = useState(() => (context ? promptGenerator(context) : ''));
  /** Stays, so that a second attempt sends the same request even if the user has changed the window's size meanwhile. */
  const [terminalSize] = useState(() => estimateWorkspaceTerminalSize());
  const isForRepository = context?.ticket?.repositoryId !== undefined;
  const data = usePodCreationData(true, isForRepository);
  const agentId = useId();
  const addRunner = useCtaModal(data.refresh);
  const form = useCreatePodForm({
    availableAgents: data.availableAgents,
    repositories: data.repositories,
    ticketSlug: context?.ticket?.slug,
    ticketRepositoryId: context?.ticket?.repositoryId,
    defaultPrompt,
    onSuccess,
    onDone,
    failedText: t('ide.createPod.failed'),
  });
  const { setSelectedRunnerId } = data;
  useEffect(() => setSelectedRunnerId(form.runnerId), [form.runnerId, setSelectedRunnerId]);

  const create = async () => {
    try {
      await form.submit(data.selectedRunner?.id ?? null, {
        ticketSlug: context?.ticket?.slug,
        ...terminalSize,
      });
    } catch (error) {
      console.error('Failed to take in the created pod:', error);
      onError?.(error instanceof Error ? error : new Error('Unknown error'));
    }
  };

  const fields = (
    <>
      <AgentSelect
        id={agentId}
        agents={data.availableAgents}
        selectedAgentSlug={form.selectedAgent}
        onSelect={form.setSelectedAgent}
        error={form.validationErrors.agent}
        onAddRunner={data.lacksRunners ? addRunner.open : undefined}
        autoFocus
        t={t}
      />
      {form.selectedAgent && (
        <>
          {!form.rawLayerMode && (
            <InteractionModeToggle
              supportedModes={form.supportedModes}
              interactionMode={form.interactionMode}
              onModeChange={form.setInteractionMode}
            />
          )}
          {/* The source written by hand contains the prompt: a text typed here would not be sent. */}
          <div hidden={form.rawLayerMode}>
            <PromptInput
              value={form.prompt}
              onChange={form.setPrompt}
              placeholder={promptPlaceholder}
              // When the agent has been restored from the last pod, the prompt is the next thing to enter.
              autoFocus={form.agentWasRestored}
              t={t}
            />
          </div>
          <AdvancedFormSection
            form={form}
            runners={data.runners}
            repositories={data.repositories}
            selectedRunner={data.selectedRunner}
            showPerpetual={scenario === 'workspace'}
          />
        </>
      )}
    </>
  );
  const lacksChoices =
    data.availableAgents.length === 0 || (isForRepository && data.repositories.length === 0);
  const loadFailure = lacksChoices ? data.error : undefined;
  // Shown here since the branch field may be collapsed, or hidden while the source is written by hand.
  const fault = form.error ?? form.validationErrors.branch;

  return (
    // Of fixed height once there is something to choose, so that nothing moves when an agent's fields appear.
    <div className={cn('flex min-h-0 flex-col', !data.lacksRunners && 'h-112', className)}>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto py-2 pr-3.5 pl-6 [scrollbar-gutter:stable] in-[.platform-mac]:pr-6">
        {data.loading ? (
          <CenteredSpinner />
        ) : loadFailure !== undefined ? (
          <ErrorState
            size="compact"
            title={getLocalizedErrorMessage(loadFailure, t, t('common.error'))}
            onRetry={data.reload}
            retryLabel={t('common.refresh')}
          />
        ) : (
          fields
        )}
      </div>
      {/* Outside of the scrolling fields, to stay in view. */}
      {fault && (
        <div className="px-6 pt-2">
          <Notice className="max-h-32 overflow-y-auto">{fault}</Notice>
        </div>
      )}
      <div className="flex flex-col-reverse gap-2 px-6 pt-3 pb-6 sm:flex-row sm:justify-end">
        {onCancel && (
          <Button type="button" variant="outline" onClick={onCancel}>
            {t('ide.createPod.cancel')}
          </Button>
        )}
        <Button
          type="button"
          disabled={!form.isReady || data.loading || loadFailure !== undefined}
          loading={form.loading}
          onClick={create}
        >
          {t(form.loading ? 'ide.createPod.creating' : 'ide.createPod.create')}
        </Button>
      </div>
      {/* Outside of the fields, which are replaced when the new runner comes online: the dialog must stay open. */}
      <AddRunnerDialog open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
    </div>
  );
}
