// The dialogs that the side panels ask their shell for, each loaded when first opened. Owners of a dialog put it here.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/components/ui/Dialog.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { NotYetPanel } from './NotYetPanel.tsx';

export interface CreatePodProps {
  open: boolean;
  onClose: () => void;
  onCreated: (pod: CachedPod) => void;
}

export interface AddRunnerProps {
  open: boolean;
  onClose: () => void;
  onCreated: () => void;
}

export interface ImportRepositoryProps {
  open: boolean;
  onClose: () => void;
  onImported: () => void;
}

export interface CreateChannelProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated: (channelId: number) => void;
}

export function CreatePodModal({ open, onClose }: CreatePodProps) {
  return <NotYetDialog open={open} onClose={onClose} titleKey="commandPalette.createNewPod" />;
}

export function AddRunnerModal({ open, onClose }: AddRunnerProps) {
  return <NotYetDialog open={open} onClose={onClose} titleKey="ide.activities.runners" />;
}

export function ImportRepositoryModal({ open, onClose }: ImportRepositoryProps) {
  return <NotYetDialog open={open} onClose={onClose} titleKey="ide.activities.repositories" />;
}

export function CreateChannelDialog({ open, onOpenChange }: CreateChannelProps) {
  return (
    <NotYetDialog open={open} onClose={() => onOpenChange(false)} titleKey="channels.sidebar.createChannel" />
  );
}

function NotYetDialog({ open, onClose, titleKey }: { open: boolean; onClose: () => void; titleKey: string }) {
  const t = useTranslations();
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="max-w-sm" aria-describedby={undefined}>
        <DialogTitle className="sr-only">{t(titleKey)}</DialogTitle>
        <NotYetPanel size="compact" title={t(titleKey)} />
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t('common.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
