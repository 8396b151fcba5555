// A form in a dialog. Its draft outlives an interruption, and is dropped once the service has accepted it. Then the dialog
// closes; after a refusal it stays open with everything in it.
import { type FormDraft, useFormDraft } from '@/lib/drafts/form-draft.ts';
import { type DialogSave, type DialogSaveOptions, useDialogSave } from './use-dialog-save.ts';

export interface DialogFormOptions<Values extends object> extends DialogSaveOptions {
  /** Says which dialog it is, and for which record. */
  name: string;
  /** Untouched fields follow the record; a function gives initial values that don't change afterwards. */
  initial: Values | (() => Values);
  /** For a dialog that stays mounted while it is closed, and keeps its draft then. */
  isOpen?: boolean;
}

export type DialogForm<Values extends object> = DialogSave & Omit<FormDraft<Values>, 'accept'>;

export function useDialogForm<Values extends object>({
  name,
  initial,
  isOpen,
  ...options
}: DialogFormOptions<Values>): DialogForm<Values> {
  const { accept, ...draft } = useFormDraft(name, initial, isOpen);
  const saving = useDialogSave(options);
  const save: DialogSave['save'] = (work) =>
    saving.save(async (draftId) => {
      await work(draftId);
      accept();
      // For a dialog that stays mounted while it is closed.
      draft.reset();
    });
  return { ...draft, ...saving, save };
}
