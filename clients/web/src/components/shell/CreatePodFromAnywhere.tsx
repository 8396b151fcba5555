// The dialog to create a pod from a side panel or the workspace. It is rendered outside of the shell, which is replaced when
// the window becomes narrow: the form must survive that.
import { useEffect } from 'react';
import { closeCreatePodDialog, useCreatePodDialog } from './create-pod-dialog.ts';
import { CreatePodModal } from './shell-dialogs.tsx';

export function CreatePodFromAnywhere() {
  const { open, whenCreated } = useCreatePodDialog();
  // After signing out and in again the dialog is closed.
  useEffect(() => closeCreatePodDialog, []);
  return <CreatePodModal open={open} onClose={closeCreatePodDialog} onCreated={whenCreated} />;
}
