// The dialogs that the side panels open through their shell, each loaded on demand. Add further ones here.
import { type ReactNode, useState } from 'react';
import type { CreateChannelDialogProps } from '@/components/channels/CreateChannelDialog.tsx';
import type { CreatePodModalProps } from '@/components/pod-creation/CreatePodDialog.tsx';
import type { ImportRepositoryModalProps } from '@/components/repositories/import/ImportRepositoryModal.tsx';
import type { AddRunnerDialogProps } from '@/components/runners/AddRunnerDialog.tsx';
import { type OnDemand, onDemand, useLoadedAhead } from '@/components/ui/on-demand.tsx';

/**
 * onDemand expects a module with a default export, so loaders of named exports wrap them in one.
 */
const LoadedCreatePodModal = onDemand(async () => {
  const { CreatePodModal } = await import('@/components/pod-creation/CreatePodDialog.tsx');
  return { default: CreatePodModal };
});
const LoadedAddRunnerDialog = onDemand(async () => {
  const { AddRunnerDialog } = await import('@/components/runners/AddRunnerDialog.tsx');
  return { default: AddRunnerDialog };
});
const LoadedImportRepositoryModal = onDemand(async () => {
  const { ImportRepositoryModal } = await import(
    '@/components/repositories/import/ImportRepositoryModal.tsx'
  );
  return { default: ImportRepositoryModal };
});
/**
 * Needs no wrapping, because this module's default export is the dialog.
 */
const LoadedCreateChannelDialog = onDemand(() => import('@/components/channels/CreateChannelDialog.tsx'));
/**
 * Only the dialogs handed to useLoadedAhead; the other two wait for their first opening. The cast
 * gives components with different props one element type.
 */
const dialogs = [LoadedCreatePodModal, LoadedCreateChannelDialog] as OnDemand<never>[];

/** Renders a dialog from its first opening on, and so loads its code then. */
function OnceOpened({ open, children }: { open: boolean; children: ReactNode }) {
  // Starts as true if the dialog is open at the first render, which spares a second one.
  const [opened, setOpened] = useState(open);
  // React allows a state update while rendering if a condition ends it: it renders again at once,
  // now with opened true. Nothing sets it back, so a closed dialog stays mounted with its state
  // and closes through its own open prop.
  if (open && !opened) setOpened(true);
  return opened && children;
}

export function CreatePodModal(props: CreatePodModalProps) {
  // Runs whenever this component is mounted, even with the dialog closed, and covers the channel
  // dialog too. A shell that renders only CreateChannelDialog doesn't get this.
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

export function ImportRepositoryModal(props: ImportRepositoryModalProps) {
  return (
    <OnceOpened open={props.open}>
      <LoadedImportRepositoryModal {...props} />
    </OnceOpened>
  );
}

export function CreateChannelDialog(props: CreateChannelDialogProps) {
  return (
    <OnceOpened open={props.open}>
      <LoadedCreateChannelDialog {...props} />
    </OnceOpened>
  );
}
