// Asks for a pod's display name.
import { useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Limits what can be typed or pasted into the field, counted in UTF-16 units and before trimming,
 * so surrounding spaces use up room too. It doesn't shorten a longer name that is already set.
 */
export const ALIAS_MAX_LENGTH = 100;

export interface RenameDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Only the starting text of the field. The side panel passes an empty string for a pod without
   * an alias.
   */
  currentName: string;
  /** Gets the trimmed text; an empty one removes the name. The dialog closes without waiting for the request. */
  onConfirm: (name: string) => void;
}

export function RenameDialog({ open, onOpenChange, currentName, onConfirm }: RenameDialogProps) {
  const t = useTranslations('workspace');
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent title={t('renameDialog.title')} className="max-w-sm">
        <RenameForm currentName={currentName} onConfirm={onConfirm} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

interface RenameFormProps {
  currentName: string;
  onConfirm: (name: string) => void;
  onClose: () => void;
}

/**
 * Keeps the text being typed out of the dialog and its caller, who learn of it only on submit.
 * Cancel calls `onClose` alone, so the text is dropped.
 */
function RenameForm({ currentName, onConfirm, onClose }: RenameFormProps) {
  const t = useTranslations('workspace');
  // Read only when the form is mounted: if the pod is renamed elsewhere meanwhile, the text being
  // typed stays.
  const [name, setName] = useState(currentName);
  const hintId = useId();
  return (
    <form
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Turns "  web  " into "web", and a text of spaces into the empty string, which removes
        // the name.
        onConfirm(name.trim());
        onClose();
      }}
    >
      <DialogBody>
        <Input
          value={name}
          onChange={(event) => setName(event.target.value)}
          onFocus={(event) => event.target.select()}
          maxLength={ALIAS_MAX_LENGTH}
          placeholder={t('renameDialog.placeholder')}
          aria-label={t('renameDialog.title')}
          aria-describedby={hintId}
        />
        <p id={hintId} className="mt-2 text-muted-foreground text-xs">
          {t('renameDialog.hint')}
        </p>
      </DialogBody>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          {t('renameDialog.cancel')}
        </Button>
        <Button type="submit">{t('renameDialog.confirm')}</Button>
      </DialogFooter>
    </form>
  );
}
