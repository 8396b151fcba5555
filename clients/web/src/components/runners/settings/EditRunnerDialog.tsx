// What an admin may change of a runner.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { type FormEvent, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRunners } from '@/lib/runners/runner-store.ts';

/** What the person has changed. */
export interface RunnerChange {
  description?: string;
  max_concurrent_pods?: number;
  is_enabled?: boolean;
}

export interface EditRunnerDialogProps {
  runner: CachedRunner;
  onClose: () => void;
  onSave: (id: number, change: RunnerChange) => Promise<void>;
  t: Translator;
}

export function EditRunnerDialog({ runner: opened, onClose, onSave, t }: EditRunnerDialogProps) {
  const ids = useId();
  const runner = useRunners().find(({ id }) => id === opened.id) ?? opened;
  // What the person left alone follows the runner and isn't sent: saving must not undo what somebody else has changed
  // meanwhile.
  const [typed, setTyped] = useState<Partial<{ description: string; maxPods: string; isEnabled: boolean }>>(
    {},
  );
  const change = (fields: typeof typed) => setTyped((current) => ({ ...current, ...fields }));
  const description = typed.description ?? runner.description ?? '';
  const maxPods = typed.maxPods ?? String(runner.max_concurrent_pods);
  const isEnabled = typed.isEnabled ?? runner.is_enabled;
  const text = (key: string) => t(`settings.runnersSection.editDialog.${key}`);
  const { saving, failure, reason, ...state } = useDialogSave({
    failedText: text('saveFailed'),
    logLabel: 'Failed to save runner:',
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose,
  });
  const max = Number.parseInt(maxPods, 10);
  const isNumberMissing = Number.isNaN(max);

  const save = (event: FormEvent) => {
    event.preventDefault();
    if (isNumberMissing) return;
    void state.save(() =>
      onSave(runner.id, {
        description: typed.description,
        max_concurrent_pods: typed.maxPods === undefined ? undefined : max,
        is_enabled: typed.isEnabled,
      }),
    );
  };

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={text('title')}>
        {/* What the service accepts, it decides itself. */}
        <form noValidate onSubmit={save}>
          <DialogBody className="flex flex-col gap-4">
            <FormField label={text('nodeIdLabel')} htmlFor={`${ids}-node`}>
              <Input id={`${ids}-node`} value={runner.node_id} disabled />
            </FormField>
            <FormField label={text('descriptionLabel')} htmlFor={`${ids}-description`}>
              <Input
                id={`${ids}-description`}
                autoFocus
                value={description}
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
                value={maxPods}
                onChange={(event) => change({ maxPods: event.target.value })}
              />
            </FormField>
            <div className="flex items-center justify-between">
              <Label htmlFor={`${ids}-enabled`}>{text('enabledLabel')}</Label>
              <Switch
                id={`${ids}-enabled`}
                checked={isEnabled}
                onCheckedChange={(checked) => change({ isEnabled: checked })}
              />
            </div>
            <Notice>{reason || failure}</Notice>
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
