// A new registration token, shown this once: only its button closes the dialog.
import { Button } from '@/components/ui/Button.tsx';
import { CopyField } from '@/components/ui/CopyField.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * `open` is fixed and no `onOpenChange` is given, so the dialog can't close itself: the parent has
 * to stop rendering it in `onClose`. The token has to be passed in by the parent, as nothing here
 * creates or keeps it.
 */
export function TokenDialog({ token, onClose, t }: { token: string; onClose: () => void; t: Translator }) {
  const text = (key: string) => t(`settings.runnersSection.tokenDialog.${key}`);
  return (
    <Dialog open>
      <DialogContent title={text('title')} description={text('description')}>
        <DialogBody>
          <CopyField label={text('title')} value={token} wrap />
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
