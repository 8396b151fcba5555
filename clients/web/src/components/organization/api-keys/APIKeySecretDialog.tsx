// A new key, shown this once. A press beside the dialog doesn't close it: the key would be lost.
import type { RefObject } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { CopyField } from '@/components/ui/CopyField.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface APIKeySecretDialogProps {
  rawKey: string;
  /** Gets the focus: the dialog that made the key is gone. */
  returnTo: RefObject<HTMLElement | null>;
  onClose: () => void;
  t: Translator;
}

export function APIKeySecretDialog({ rawKey, returnTo, onClose, t }: APIKeySecretDialogProps) {
  const text = (key: string) => t(`settings.apiKeys.secretDialog.${key}`);
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        title={text('title')}
        description={text('description')}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          returnTo.current?.focus();
        }}
        onInteractOutside={(event) => event.preventDefault()}
      >
        <DialogBody>
          <CopyField label={text('title')} value={rawKey} wrap />
        </DialogBody>
        <DialogFooter>
          <Button type="button" className="w-full" onClick={onClose}>
            {text('done')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
