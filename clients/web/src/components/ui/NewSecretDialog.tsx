// A secret that was just made, shown this once: only its button closes the dialog, so that no stray key or press loses it.
import { type RefObject, useState } from 'react';
import { Button } from './Button.tsx';
import { CopyField } from './CopyField.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';

export interface NewSecretDialogProps {
  title: string;
  description: string;
  secret: string;
  doneText: string;
  /** Gets the focus where the dialog that asked for the secret is gone. */
  returnTo?: RefObject<HTMLElement | null>;
  onClose: () => void;
}

export function NewSecretDialog({
  title,
  description,
  secret,
  doneText,
  returnTo,
  onClose,
}: NewSecretDialogProps) {
  const [before] = useState(() => document.activeElement);
  const returnFocus = (event: Event) => {
    event.preventDefault();
    // The secret may have come late, over something that was begun since.
    const isThere = before instanceof HTMLElement && before !== document.body && before.isConnected;
    (isThere ? before : returnTo?.current)?.focus();
  };
  return (
    <Dialog open>
      <DialogContent
        title={title}
        description={description}
        {...(returnTo && { onCloseAutoFocus: returnFocus })}
      >
        <DialogBody>
          <CopyField label={title} value={secret} wrap />
        </DialogBody>
        <DialogFooter>
          <Button type="button" className="w-full" onClick={onClose}>
            {doneText}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
