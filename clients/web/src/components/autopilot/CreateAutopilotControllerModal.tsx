// The dialog that starts an autopilot on a pod.
import { Bot, Play, Settings2, X } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter, DialogTitle } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface CreateAutopilotControllerModalProps {
  open: boolean;
  onClose: () => void;
  podKey: string;
  podTitle?: string;
  className?: string;
  /** Decides where the focus goes after closing. */
  onCloseAutoFocus?: (event: Event) => void;
}

/**
 * Holds only the dialog's frame. The rest parameter collects podKey and podTitle for StartForm, so
 * a prop added to the interface and not named here is passed on to the form as well.
 */
export function CreateAutopilotControllerModal({
  open,
  onClose,
  className,
  onCloseAutoFocus,
  ...pod
}: CreateAutopilotControllerModalProps) {
  // The new open state passed to onOpenChange is ignored: any change counts as closing, and the
  // parent has to set open to false. Because the form unmounts with the dialog, its local state,
  // such as the opened advanced section, starts afresh each time.
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent
        aria-describedby={undefined}
        className={className}
        {...(onCloseAutoFocus && { onCloseAutoFocus })}
      >
        {/* Mounted only while the dialog is open. */}
        <StartForm {...pod} onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * The starting values, and at the same time the field names of the request: start spreads them
 * into it unchanged. Renaming a key here renames it in what is sent.
 */
const LIMITS = {
  max_iterations: 10,
  iteration_timeout_sec: 300,
  no_progress_threshold: 3,
  same_error_threshold: 5,
  approval_timeout_min: 30,
};

/**
 * Derived from the object, so a limit can't be listed or changed under a name that has no starting
 * value.
 */
type Limit = keyof typeof LIMITS;

const EMPTY = { task: '', ...LIMITS };

/**
 * The range goes to the number input as min and max. Typing is not clamped: 45 seconds for the
 * iteration timeout is stored as typed, and the browser refuses to submit the form because the
 * minimum is 60.
 */
interface LimitDescription {
  label: string;
  hint?: string;
  min: number;
  max: number;
}

/**
 * The limits behind the advanced switch; max_iterations is missing because its field is always
 * shown. These inputs exist only while the section is open, so the browser doesn't check a
 * starting value while it is closed. The values in LIMITS must therefore lie within these ranges
 * themselves, as 300 does within 60 to 1800.
 */
const ADVANCED_LIMITS: readonly (LimitDescription & { name: Limit })[] = [
  { name: 'iteration_timeout_sec', label: 'Iteration Timeout (seconds)', min: 60, max: 1800 },
  {
    name: 'no_progress_threshold',
    label: 'No Progress Threshold',
    hint: 'Circuit breaker triggers after this many iterations without file changes.',
    min: 1,
    max: 10,
  },
  {
    name: 'same_error_threshold',
    label: 'Same Error Threshold',
    hint: 'Circuit breaker triggers after this many identical errors.',
    min: 1,
    max: 10,
  },
  {
    name: 'approval_timeout_min',
    label: 'Approval Timeout (minutes)',
    hint: 'Auto-stop if circuit breaker is not approved within this time.',
    min: 5,
    max: 120,
  },
];

interface LimitFieldProps extends LimitDescription {
  value: number;
  onChange: (value: number) => void;
}

/**
 * The rest parameter carries value, min and max to the input. The generated id ties the label to
 * it, and stays unique with several of these fields in one form.
 */
function LimitField({ label, hint, onChange, ...input }: LimitFieldProps) {
  const id = useId();
  return (
    <FormField label={label} hint={hint} htmlFor={id}>
      <Input
        {...input}
        id={id}
        type="number"
        step={1}
        onChange={({ target }) => {
          // An empty text becomes 0. Typing 5 after that gives "05", which is rewritten to "5".
          // This is done on the element itself, since React leaves the text of a number input
          // alone if it already equals the value as a number. "0.5" doesn't match the pattern and
          // stays as it is.
          const number = Number(target.value);
          // An emptied field shows 0, which the next digit replaces.
          if (/^0\d/.test(target.value)) target.value = String(number);
          onChange(number);
        }}
      />
    </FormField>
  );
}

type StartFormProps = Pick<CreateAutopilotControllerModalProps, 'onClose' | 'podKey' | 'podTitle'>;

function StartForm({ onClose, podKey, podTitle }: StartFormProps) {
  const t = useTranslations();
  // Closing the section removes its inputs, and an invalid number in them would then escape the
  // browser's check. The switch therefore asks reportValidity first: closed always opens, open and
  // valid closes, open and invalid stays open with the browser pointing at the field. The check
  // covers the whole form, including Max Iterations.
  const [showsAdvanced, setShowsAdvanced] = useState(false);
  const taskId = useId();
  // The name contains the pod's key, so the forms of two pods have different names. What is left
  // in form includes save and the two texts for the notice.
  const { values, change, saving, ...form } = useDialogForm({
    name: `autopilot ${podKey}`,
    initial: EMPTY,
    failedText: t('ide.startAutopilotFailed'),
    logLabel: 'Failed to start an autopilot:',
    reasonOf: (error) => errorMessageOr(error, ''),
    onClose,
  });

  // Supplies the value and the change handler for one limit, to be spread into a LimitField. The
  // computed key makes each handler pass on just its own field.
  const limit = (name: Limit) => ({
    value: values[name],
    onChange: (value: number) => change({ [name]: value }),
  });

  // Runs only after the browser has accepted all the inputs on show. Without preventDefault the
  // browser would submit the form itself and load the page anew.
  const start = (event: FormEvent) => {
    event.preventDefault();
    // Read at the moment of starting and not through a hook, so changes in the store don't render
    // the form again.
    const { createAutopilotController } = useAutopilotStore.getState();
    // Everything except the task counts as a limit, so a new entry in LIMITS is sent without a
    // change here. A task left empty goes out as undefined, not as an empty prompt.
    const { task, ...limits } = values;
    // The draft id comes from save and has to be handed on to the store's action. The promise is
    // not awaited: progress and failure come back through saving, form.reason and form.failure.
    void form.save((draftId) =>
      createAutopilotController({ pod_key: podKey, prompt: task || undefined, ...limits }, draftId),
    );
  };

  // Cancel and the advanced switch are marked as type button, since a plain button inside a form
  // would submit it and start the autopilot.
  return (
    <form onSubmit={start}>
      <div className="flex items-center gap-2 px-6 pt-5 pb-2">
        <Bot className="size-5 text-primary" />
        <DialogTitle className="flex-1">Start Autopilot Mode</DialogTitle>
        <IconButton label="Close" onClick={onClose} className="-mr-2">
          <X />
        </IconButton>
      </div>
      <DialogBody className="flex flex-col gap-4">
        <div className="text-muted-foreground text-sm">
          <p>Autopilot will automatically drive the Pod to complete tasks.</p>
          {podTitle && (
            <p className="truncate">
              Target: <code className="rounded-sm bg-muted px-1 font-mono text-xs">{podTitle}</code>
            </p>
          )}
        </div>
        <FormField
          label="Task Description"
          htmlFor={taskId}
          hint="Optional. If not provided, Autopilot will continue from current state."
        >
          <Textarea
            id={taskId}
            rows={3}
            autoFocus
            value={values.task}
            onChange={(event) => change({ task: event.target.value })}
            placeholder="Describe the task for Autopilot to complete..."
            className="resize-none"
          />
        </FormField>
        <LimitField
          {...limit('max_iterations')}
          label="Max Iterations"
          hint="Maximum number of decision cycles before stopping."
          min={1}
          max={100}
        />
        <Button
          type="button"
          variant="link"
          aria-expanded={showsAdvanced}
          // Not hidden while a value in it is invalid.
          onClick={({ currentTarget: { form } }) =>
            setShowsAdvanced(!showsAdvanced || form?.reportValidity() === false)
          }
          className="h-auto self-start p-0 text-sm"
        >
          <Settings2 />
          {showsAdvanced ? 'Hide Advanced Settings' : 'Show Advanced Settings'}
        </Button>
        {showsAdvanced && (
          <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
            {ADVANCED_LIMITS.map(({ name, ...field }) => (
              <LimitField key={name} {...field} {...limit(name)} />
            ))}
          </div>
        )}
        <Notice>{form.reason || form.failure}</Notice>
      </DialogBody>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" loading={saving}>
          {!saving && <Play />}
          {saving ? 'Starting...' : 'Start Autopilot'}
        </Button>
      </DialogFooter>
    </form>
  );
}
