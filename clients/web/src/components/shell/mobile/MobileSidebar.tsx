// The narrow window's side panel: the panel of the active activity, and the dialogs that it opens.
import { X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { openCreatePodDialog } from '../create-pod-dialog.ts';
import { AddRunnerModal, ImportRepositoryModal } from '../shell-dialogs.tsx';
import { getMobileSidebarContent } from '../side-panels.tsx';
import { getActivityTitle } from './activity-titles.ts';
import { SlidingPanel } from './SlidingPanel.tsx';

export function MobileSidebar({ className }: { className?: string }) {
  const t = useTranslations();
  const open = useIDEStore((state) => state.mobileSidebarOpen);
  const setOpen = useIDEStore((state) => state.setMobileSidebarOpen);
  const activity = useIDEStore((state) => state.activeActivity);
  const organization = useCurrentOrg();
  const addRunner = useCtaModal();
  const importRepository = useCtaModal();
  const title = getActivityTitle(activity);

  // Otherwise it would be open again when a window becomes wide and then narrow, and cover what was opened since.
  useEffect(() => () => setOpen(false), [setOpen]);

  /** What was active before. A pane that the user opens from here can take the focus only when the panel has closed. */
  const before = useRef<unknown>(null);
  useEffect(() => {
    if (open) before.current = useWorkspaceStore.getState().focusRequest;
  }, [open]);
  const giveKeysToChosenPane = () => {
    const { focusRequest, setActivePane } = useWorkspaceStore.getState();
    if (focusRequest && focusRequest !== before.current) setActivePane(focusRequest.paneId);
  };

  return (
    <>
      <SlidingPanel
        from="right"
        open={open}
        onOpenChange={(next) => {
          // Closing a dialog that was opened from the panel must not close the panel as well.
          if (next || !document.querySelector('[data-dialog-overlay]')) setOpen(next);
        }}
        title={`${title} Panel`}
        onClosed={giveKeysToChosenPane}
        className={cn('w-[300px]', className)}
      >
        <header className="flex h-12 shrink-0 items-center gap-2 border-b px-3">
          {organization?.name && <Avatar kind="organization" name={organization.name} className="size-6" />}
          <h2 className="min-w-0 flex-1 truncate font-semibold text-base">{title}</h2>
          <IconButton label={t('common.close')} onClick={() => setOpen(false)}>
            <X />
          </IconButton>
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto">
          {getMobileSidebarContent(activity, {
            onCreatePod: () => openCreatePodDialog(),
            onTerminatePod: () => setOpen(false),
            onAddRunner: addRunner.open,
            onImportRepo: importRepository.open,
          })}
        </div>
      </SlidingPanel>
      <AddRunnerModal open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
      <ImportRepositoryModal
        open={importRepository.isOpen}
        onClose={importRepository.close}
        onImported={importRepository.commit}
      />
    </>
  );
}
