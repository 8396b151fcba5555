// The dialogs that the side panels ask their shell for, each loaded on demand. Owners of a dialog put it here.
import { type ReactNode, useState } from 'react';
import type { CreateChannelDialogProps } from '@/components/channels/CreateChannelDialog.tsx';
import type { CreatePodModalProps } from '@/components/pod-creation/CreatePodDialog.tsx';
import type { AddRunnerDialogProps } from '@/components/runners/AddRunnerDialog.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/components/ui/Dialog.tsx';
import { type OnDemand, onDemand, useLoadedAhead } from '@/components/ui/on-demand.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { NotYetPanel } from './NotYetPanel.tsx';

export interface ImportRepositoryProps {
  open: boolean;
  onClose: () => void;
  onImported: () => void;
}

const LoadedCreatePodModal = onDemand(async () => {
  const { CreatePodModal } = await import('@/components/pod-creation/CreatePodDialog.tsx');
  return { default: CreatePodModal };
});
const LoadedAddRunnerDialog = onDemand(async () => {
  const { AddRunnerDialog } = await import('@/components/runners/AddRunnerDialog.tsx');
  return { default: AddRunnerDialog };
});
const LoadedCreateChannelDialog = onDemand(() => import('@/components/channels/CreateChannelDialog.tsx'));
const dialogs = [LoadedCreatePodModal, LoadedCreateChannelDialog] as OnDemand<never>[];

/** Loads a dialog when it first opens, and keeps it from then on. */
function OnceOpened({ open, children }: { open: boolean; children: ReactNode }) {
  const [opened, setOpened] = useState(open);
  if (open && !opened) setOpened(true);
  return opened && children;
}

export function CreatePodModal(props: CreatePodModalProps) {
  useLoadedAhead(dialogs);
  return (
    <OnceOpened open={props.open}>
      <LoadedCreatePodModal {...props} />
    </OnceOpened>
  );
}

export function AddRunnerModal(props: AddRunnerDialogProps) {
  return (
    <OnceOpened open={props.open}>
      <LoadedAddRunnerDialog {...props} />
    </OnceOpened>
  );
}

export function ImportRepositoryModal({ open, onClose }: ImportRepositoryProps) {
  return <NotYetDialog open={open} onClose={onClose} titleKey="ide.activities.repositories" />;
}

export function CreateChannelDialog(props: CreateChannelDialogProps) {
  return (
    <OnceOpened open={props.open}>
      <LoadedCreateChannelDialog {...props} />
    </OnceOpened>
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
