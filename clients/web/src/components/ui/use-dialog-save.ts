// Saving from a dialog, which closes when the request succeeds and stays open when it fails. If the user has closed the
// dialog meanwhile, a toast or the page tells of the failure. Forms use this through `use-dialog-form.ts`.
import { useState } from 'react';
import { toast } from 'sonner';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';

export interface DialogSaveOptions {
  /** The dialog's text for a failure, and the label for the log. */
  failedText: string;
  logLabel: string;
  /** Reads the service's reason, for dialogs that show it. */
  reasonOf?: (error: unknown) => string;
  /**
   * Shows a failure after the dialog was closed, for a page that has a place for it. Returns false if the page is closed as
   * well. Then, and without this function, a toast tells of the failure.
   */
  showLateFailure?: (error: unknown) => boolean;
  /** Shown in a toast after a success. */
  doneText?: string;
  onClose: () => void;
}

export interface DialogSave {
  saving: boolean;
  failure: string | undefined;
  reason: string | undefined;
  /** The error itself, for dialogs that offer a solution. */
  cause: unknown;
  /** Shows a text as the failure, or removes it. */
  setFailure: (text: string | undefined) => void;
  save: (work: () => Promise<unknown>) => Promise<void>;
  /** Call it on closing if the dialog stays mounted: a pending request must not close it when it is open again. */
  leave: () => void;
}

export function useDialogSave({
  failedText,
  logLabel,
  reasonOf,
  showLateFailure,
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
      else if (!showLateFailure?.(error)) toast.error(failedText, { description: reason });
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
