// Edits a runner.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRunners } from '@/lib/runners/runner-store.ts';

/** What the user has changed. */
export interface RunnerChange {
  /**
   * Undefined means that the field was left alone, whereas an empty string is a change that clears
   * the description.
   */
  description?: string;
  max_concurrent_pods?: number;
  is_enabled?: boolean;
}

export interface EditRunnerDialogProps {
  runner: CachedRunner;
  onClose: () => void;
  /**
   * Has to reject when saving fails, because the form learns the outcome from this promise alone.
   */
  onSave: (id: number, change: RunnerChange) => Promise<void>;
  t: Translator;
}

/**
 * The dialog has no closed state of its own: it is open as long as it is rendered, so `onClose`
 * must make the parent stop rendering it.
 */
export function EditRunnerDialog({ runner: opened, onClose, onSave, t }: EditRunnerDialogProps) {
  const ids = useId();
  // Prefers the store's copy, so that the dialog follows a newer fetch. If the runner has left the
  // list meanwhile, the copy it was opened with keeps the fields filled.
  const runner = useRunners().find(({ id }) => id === opened.id) ?? opened;
  const text = (key: string) => t(`settings.runnersSection.editDialog.${key}`);
  // The number is kept as text, because a field that is being edited may be empty for a while. A
  // missing description becomes an empty string, which keeps its input controlled from the start.
  const form = useDialogForm({
    name: `runner ${runner.id}`,
    initial: {
      description: runner.description ?? '',
      maxPods: String(runner.max_concurrent_pods),
      isEnabled: runner.is_enabled,
    },
    failedText: text('saveFailed'),
    logLabel: 'Failed to save runner:',
    // An empty reason is falsy, so the notice at the bottom of the form then shows `form.failure`
    // instead.
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose,
  });
  const { values, change, saving } = form;
  // `parseInt` reads the leading digits: '8' gives 8, and an empty field gives NaN. Zero and
  // negative numbers are numbers too, so they don't count as missing, and the service has to judge
  // them.
  const max = Number.parseInt(values.maxPods, 10);
  const isNumberMissing = Number.isNaN(max);

  const save = (event: FormEvent) => {
    event.preventDefault();
    // The button is disabled in this case as well, but this check keeps NaN away from `onSave`
    // however the form comes to be submitted.
    if (isNumberMissing) return;
    // If only the number goes from 4 to 8, `maxPods` is '8' and `onSave` gets 8 for the pods and
    // undefined for the other two fields. `maxPods` serves just to tell whether the number was
    // edited; the value sent is the parsed `max`.
    const { description, maxPods, isEnabled } = form.changed();
    // Nothing waits for this promise: progress and failure come back through `saving`,
    // `form.reason` and `form.failure`.
    void form.save(() =>
      onSave(runner.id, {
        description,
        max_concurrent_pods: maxPods === undefined ? undefined : max,
        is_enabled: isEnabled,
      }),
    );
  };

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={text('title')}>
        {/* The service validates the fields. */}
        <form noValidate onSubmit={save}>
          <DialogBody className="flex flex-col gap-4">
            <FormField label={text('nodeIdLabel')} htmlFor={`${ids}-node`}>
              <Input id={`${ids}-node`} value={runner.node_id} disabled />
            </FormField>
            <FormField label={text('descriptionLabel')} htmlFor={`${ids}-description`}>
              <Input
                id={`${ids}-description`}
                autoFocus
                value={values.description}
                placeholder={text('descriptionPlaceholder')}
                onChange={(event) => change({ description: event.target.value })}
              />
            </FormField>
            <FormField
              label={text('maxPodsLabel')}
              htmlFor={`${ids}-pods`}
              error={isNumberMissing ? text('maxPodsMissing') : undefined}
            >
              <Input
                id={`${ids}-pods`}
                type="number"
                min={1}
                value={values.maxPods}
                onChange={(event) => change({ maxPods: event.target.value })}
              />
            </FormField>
            <div className="flex items-center justify-between">
              <Label htmlFor={`${ids}-enabled`}>{text('enabledLabel')}</Label>
              <Switch
                id={`${ids}-enabled`}
                checked={values.isEnabled}
                onCheckedChange={(checked) => change({ isEnabled: checked })}
              />
            </div>
            <Notice>{form.reason || form.failure}</Notice>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {text('cancel')}
            </Button>
            <Button type="submit" loading={saving} disabled={isNumberMissing}>
              {text(saving ? 'saving' : 'saveChanges')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
