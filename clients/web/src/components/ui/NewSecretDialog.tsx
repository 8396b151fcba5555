// Shows a new secret, this one time. Only its button closes the dialog, so that no stray key or click loses the secret.
import { type RefObject, useState } from 'react';
import { Button } from './Button.tsx';
import { CopyField } from './CopyField.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';

export interface NewSecretDialogProps {
  title: string;
  description: string;
  secret: string;
  doneText: string;
  /** Gets the focus when the dialog that created the secret is no longer there. */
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
    // The reply may have been slow, and the user may have gone on with something else before this dialog opened.
    const isThere = before instanceof HTMLElement && before !== document.body && before.isConnected;
    (isThere ? before : returnTo?.current)?.focus();
  };
  return (
    <Dialog open>
      <DialogContent
        title={title}
        description={description}
        className="max-w-xl"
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
