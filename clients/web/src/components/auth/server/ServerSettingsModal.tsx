// The dialog to choose the server. It opens with the current choice.
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/components/ui/Dialog.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ServerSettingsForm } from './ServerSettingsForm.tsx';

/**
 * Frames the form for choosing a server in a titled dialog. It holds no state: the caller owns
 * `open` and must update it in `onOpenChange`, which hears both from the dialog itself and from
 * the form, whose closing arrives as `false`.
 */
export interface ServerSettingsModalProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function ServerSettingsModal({ open, onOpenChange }: ServerSettingsModalProps) {
  const t = useTranslations();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t('auth.loginPage.serverSettingsTitle')}</DialogTitle>
        </DialogHeader>
        <ServerSettingsForm onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}
