// The dialog to create or edit a loop. The caller closes it.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { useId } from 'react';
import { AgentSelect } from '@/components/pod-creation/AgentSelect.tsx';
import { PromptInput } from '@/components/pod-creation/PromptInput.tsx';
import { AddRunnerDialog } from '@/components/runners/AddRunnerDialog.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import {
  ResponsiveDialog,
  ResponsiveDialogBody,
  ResponsiveDialogContent,
  ResponsiveDialogFooter,
  ResponsiveDialogHeader,
  ResponsiveDialogTitle,
} from '@/components/ui/ResponsiveDialog.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LoopPodConfigSection } from './LoopPodConfigSection.tsx';
import { LoopScheduleSection } from './LoopScheduleSection.tsx';
import { type LoopFormState, useLoopForm } from './use-loop-form.ts';

/**
 * Puts the form for a loop in a dialog, to create one or, with `editLoop`, to change one.
 * LoopCreateDialog keeps no state and passes on whether it is open. LoopDialogContent gets the
 * fields, their changes and the submission from useLoopForm and hands that state to the sections
 * of the form. The prompt and the pod settings appear only once an agent is chosen, and
 * AgentChoice shows a placeholder, an error or the selection, depending on how far the agents have
 * been loaded. The dialog never hides itself: it reports through its callbacks, and the caller
 * changes `open`.
 */
export interface LoopCreateDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Called with the new loop, and without one after an edit. */
  onCreated: (loop?: CachedLoop) => void;
  editLoop?: CachedLoop;
}

export function LoopCreateDialog({ open, onOpenChange, onCreated, editLoop }: LoopCreateDialogProps) {
  // `onClose` goes through `onOpenChange(false)`, so the caller learns of the cancel button in the
  // same way as of any other closing.
  return (
    <ResponsiveDialog open={open} onOpenChange={onOpenChange}>
      <LoopDialogContent editLoop={editLoop} onCreated={onCreated} onClose={() => onOpenChange(false)} />
    </ResponsiveDialog>
  );
}

interface LoopDialogContentProps {
  editLoop: CachedLoop | undefined;
  onCreated: (loop?: CachedLoop) => void;
  onClose: () => void;
}

function LoopDialogContent({ editLoop, onCreated, onClose }: LoopDialogContentProps) {
  const t = useTranslations();
  // Prefix for the ids that tie each label to its field. It differs for each mounted instance, so
  // the ids of two dialogs can't clash.
  const id = useId();
  const state = useLoopForm({ editLoop, onCreated });
  const { form, change, isEdit } = state;
  // The modal for adding a runner is given `refresh`, since a new runner can change which agents
  // are available. The form stays open meanwhile and keeps what was typed.
  const addRunner = useCtaModal(state.data.refresh);
  // `question` is the element that asks before changes are discarded, and the other props go to
  // the dialog content. They are spread before `onInteractOutside`, so the handler written out
  // there wins if both have one.
  const { question, ...asking } = useDiscardQuestion(onClose, state.isChanged);
  // The runner dialog and the question stand beside the content and not within the form. React
  // passes events up the component tree even out of a portal, so a submit inside them would
  // otherwise reach this form's `onSubmit` as well.
  return (
    <>
      <ResponsiveDialogContent
        {...asking}
        className="max-w-2xl"
        // A click outside must not discard a form with this many fields.
        onInteractOutside={(event) => state.isChanged && event.preventDefault()}
      >
        <ResponsiveDialogHeader onClose={onClose}>
          <ResponsiveDialogTitle>{t(isEdit ? 'loops.editLoop' : 'loops.createLoop')}</ResponsiveDialogTitle>
        </ResponsiveDialogHeader>
        <form
          noValidate
          onSubmit={(event) => {
            // Keeps the browser from sending the form itself and loading a new page. The
            // submission isn't awaited: its progress and its error come back through
            // `state.loading` and `state.error`. With `noValidate` the browser's own checks are
            // off, and `isComplete` decides whether the button can be pressed.
            event.preventDefault();
            void state.submit();
          }}
        >
          <ResponsiveDialogBody className="flex flex-col gap-4">
            <FormField label={t('loops.name')} htmlFor={`${id}-name`} required>
              <Input
                id={`${id}-name`}
                autoFocus
                value={form.name}
                onChange={(event) => change({ name: event.target.value })}
                placeholder="daily-code-review"
              />
            </FormField>
            <FormField label={t('loops.description')} htmlFor={`${id}-description`}>
              <Input
                id={`${id}-description`}
                value={form.description}
                onChange={(event) => change({ description: event.target.value })}
                placeholder={t('loops.descriptionPlaceholder')}
              />
            </FormField>
            <AgentChoice id={`${id}-agent`} state={state} onAddRunner={addRunner.open} />
            {form.agentSlug !== null && (
              <>
                <PromptInput
                  value={form.prompt}
                  onChange={(prompt) => change({ prompt })}
                  placeholder={t('loops.promptPlaceholder')}
                  t={t}
                />
                <LoopPodConfigSection state={state} />
              </>
            )}
            <LoopScheduleSection form={form} onChange={change} />
            <Notice>{state.error}</Notice>
          </ResponsiveDialogBody>
          <ResponsiveDialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={state.loading} disabled={!state.isComplete}>
              {t(isEdit ? 'common.save' : 'loops.createLoop')}
            </Button>
          </ResponsiveDialogFooter>
        </form>
      </ResponsiveDialogContent>
      <AddRunnerDialog open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
      {question}
    </>
  );
}

interface AgentChoiceProps {
  id: string;
  state: LoopFormState;
  onAddRunner: () => void;
}

function AgentChoice({ id, state, onAddRunner }: AgentChoiceProps) {
  const t = useTranslations();
  const { data, form } = state;
  const { agents, availableAgents, lacksRunners } = data;
  // True while no agent can be offered, be it during loading, after a failure or for want of a
  // runner. The placeholder and the error are tied to it, so a reload with agents already at hand
  // leaves the selection on screen.
  const isUnknown = availableAgents.length === 0;
  // Comes before the check for an error, so that the placeholder is shown during a new attempt
  // even if the last error is still set.
  if (isUnknown && data.loading) return <Skeleton className="h-14" />;
  if (isUnknown && data.error !== undefined) {
    return (
      <ErrorState
        size="compact"
        title={getLocalizedErrorMessage(data.error, t, t('common.error'))}
        onRetry={data.reload}
      />
    );
  }
  // While no runner is online, the loop keeps its agent.
  const kept = agents.filter(({ slug }) => slug === form.agentSlug);
  // With agent `x` chosen and no agent available, `kept` is a list of just `x`, so the select can
  // still show the choice. With no agent chosen, nothing matches and the list is empty. The way to
  // add a runner is offered only when `lacksRunners` is set.
  return (
    <AgentSelect
      id={id}
      agents={isUnknown ? kept : availableAgents}
      selectedAgentSlug={form.agentSlug}
      onSelect={state.setAgentSlug}
      onAddRunner={lacksRunners ? onAddRunner : undefined}
      t={t}
    />
  );
}
