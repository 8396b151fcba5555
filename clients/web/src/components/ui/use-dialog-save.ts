// Saving from a dialog, which closes when the request succeeds and stays open when it fails. If the user has closed the
// dialog meanwhile, a toast or the page tells of the failure. Forms use this through `use-dialog-form.ts`.
import { toast } from 'sonner';
import { useSave } from './use-save.ts';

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
  /** Pass `draftId` on to a request that creates something, as in `use-save.ts`. */
  save: (work: (draftId: string) => Promise<unknown>) => Promise<void>;
  /** Call it on closing if the dialog stays mounted: a pending request must not close it when it is open again. */
  leave: () => void;
}

interface Refusal {
  failure: string | undefined;
  reason?: string | undefined;
  cause?: unknown;
}

export function useDialogSave({
  failedText,
  logLabel,
  reasonOf,
  showLateFailure,
  doneText,
  onClose,
}: DialogSaveOptions): DialogSave {
  const { saving, failure: refusal, setFailure, save, leave } = useSave<Refusal>();
  return {
    saving,
    failure: refusal?.failure,
    reason: refusal?.reason,
    cause: refusal?.cause,
    setFailure: (failure) => setFailure({ failure }),
    save: (work) =>
      save(
        async (turn, draftId) => {
          await work(draftId);
          if (doneText) toast.success(doneText);
          if (turn.newest()) onClose();
        },
        (cause, turn) => {
          console.error(logLabel, cause);
          const reason = reasonOf?.(cause);
          if (!turn.newest() && !showLateFailure?.(cause)) toast.error(failedText, { description: reason });
          return { failure: failedText, reason, cause };
        },
      ),
    leave,
  };
}
