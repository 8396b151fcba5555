// Saving from a dialog: it closes when that has succeeded, and stays when it was refused. A late answer is told by a toast,
// and touches no dialog that was opened since. Forms use it through `use-dialog-form.ts`.
import { useState } from 'react';
import { toast } from 'sonner';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

export interface DialogSaveOptions {
  /** What the dialog says when saving failed, and under what it goes into the log. */
  failedText: string;
  logLabel: string;
  /** Why the service refused, where the dialog shows it. */
  reasonOf?: (error: unknown) => string;
  /** Is told by a toast when it has succeeded. */
  doneText?: string;
  onClose: () => void;
}

export interface DialogSave {
  saving: boolean;
  failure: string | undefined;
  reason: string | undefined;
  /** What was thrown, for a dialog that offers a way on. */
  cause: unknown;
  /** Shows a text in the failure's place, or takes it away. */
  setFailure: (text: string | undefined) => void;
  save: (work: () => Promise<unknown>) => Promise<void>;
  /** For a dialog that stays mounted while it is closed: an answer that is still to come is a late one. */
  leave: () => void;
}

export function useDialogSave({
  failedText,
  logLabel,
  reasonOf,
  doneText,
  onClose,
}: DialogSaveOptions): DialogSave {
  const requests = useLatestOnly();
  const [saving, setSaving] = useState(false);
  const [refusal, setRefusal] = useState<{ failure?: string; reason?: string; cause?: unknown }>({});
  const setFailure = (failure: string | undefined) => setRefusal({ failure });

  const save = async (work: () => Promise<unknown>) => {
    if (saving) return;
    const turn = requests.start();
    setSaving(true);
    setFailure(undefined);
    try {
      await work();
      if (doneText) toast.success(doneText);
      if (turn.newest()) onClose();
    } catch (error) {
      console.error(logLabel, error);
      const reason = reasonOf?.(error);
      if (turn.newest()) setRefusal({ failure: failedText, reason, cause: error });
      else toast.error(failedText, { description: reason });
    }
    if (turn.newest()) setSaving(false);
  };
  const leave = () => {
    requests.dropAll();
    setSaving(false);
    setFailure(undefined);
  };
  const { failure, reason, cause } = refusal;
  return { saving, failure, reason, cause, setFailure, save, leave };
}
