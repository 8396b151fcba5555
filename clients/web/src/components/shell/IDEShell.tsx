// The shell around every page of an organisation: activity bar, side bar, the page, and the dialogs that side panels open.
import { Plus } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { onDemand, useLoadedAhead } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useCtaModal } from '@/components/ui/use-cta-modal.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityOfPath } from '@/lib/navigation/activity-routes.ts';
import { usePathname } from '@/lib/navigation/navigation.ts';
import { ActivityBar } from './ActivityBar.tsx';
import { CommandPalette } from './CommandPalette.tsx';
import { openCreatePodDialog } from './create-pod-dialog.ts';
import { LeftoverTexts } from './LeftoverTexts.tsx';
import { PageName } from './PageName.tsx';
import { SideBar } from './SideBar.tsx';
import { AddRunnerModal, CreateChannelDialog, ImportRepositoryModal } from './shell-dialogs.tsx';
import { getDesktopSidebarContent, type SidePanelCallbacks, sidePanels } from './side-panels.tsx';

/**
 * `onDemand` expects the component under `default`, as a module with a default export would give
 * it. BottomPanel is a named export, so it is wrapped here.
 */
const BottomPanel = onDemand(async () => {
  const panel = await import('@/components/bottom-panel/BottomPanel.tsx');
  return { default: panel.BottomPanel };
});

/**
 * Stays until the workspace is removed, a moment after the user has chosen another activity. Otherwise the terminals would
 * grow for that moment, and their programs would redraw everything.
 */
function WorkspaceBottomPanel() {
  // The two values change at different moments. On the way from the workspace to the channels, the
  // click makes `isChosen` false while the path still makes `isShown` true, so the panel stays; it
  // goes when the path has changed too.
  const isChosen = useIDEStore((state) => state.activeActivity === 'workspace');
  const isShown = activityOfPath(usePathname()) === 'workspace';
  // Both values are read above and not inside this expression: behind the `||`, `usePathname`
  // would be skipped whenever `isChosen` is true, and React needs the same hooks at every render.
  return (isChosen || isShown) && <BottomPanel />;
}

export interface IDEShellProps {
  children?: ReactNode;
  /** Replaces the side panel of the active activity. */
  sidebarContent?: ReactNode;
  className?: string;
}

/**
 * Keeps the open state of the palette and of the dialogs for runners, repositories and channels,
 * and hands their openers to the side panel as callbacks. `sidebarContent` takes the place of the
 * panel only if it isn't null or undefined, so passing `false` leaves the side bar's content
 * empty.
 */
export function IDEShell({ children, sidebarContent, className }: IDEShellProps) {
  const t = useTranslations();
  const hydrated = useIDEStore((state) => state._hasHydrated);
  const activity = useIDEStore((state) => state.activeActivity);
  const [paletteOpen, setPaletteOpen] = useState(false);
  const [createChannelOpen, setCreateChannelOpen] = useState(false);
  const addRunner = useCtaModal();
  const importRepository = useCtaModal();
  useLoadedAhead(sidePanels);

  // The side panels get the same object for as long as the two `open` functions stay the same. The
  // state setter isn't listed because React never replaces it.
  const callbacks = useMemo<SidePanelCallbacks>(
    () => ({
      // This dialog isn't rendered below: the call changes shared state, which
      // CreatePodFromAnywhere reads outside of the shell.
      onCreatePod: () => openCreatePodDialog(),
      onAddRunner: addRunner.open,
      onImportRepo: importRepository.open,
      onCreateChannel: () => setCreateChannelOpen(true),
    }),
    [addRunner.open, importRepository.open],
  );

  // Until then just the spinner is mounted, so ActivityOfAddress, which is part of the activity
  // bar, doesn't set an activity yet. The return must stay below the hooks, which have to run at
  // every render.
  if (!hydrated) return <CenteredSpinner className="bg-background" />;
  return (
    <div className={cn('flex h-full overflow-hidden bg-chrome', className)}>
      <ActivityBar />
      <div className="flex min-w-0 flex-1 gap-2 p-2">
        <SideBar
          headerAction={
            activity === 'channels' && (
              <IconButton
                label={t('channels.sidebar.createChannel')}
                onClick={() => setCreateChannelOpen(true)}
              >
                <Plus />
              </IconButton>
            )
          }
        >
          {sidebarContent ?? getDesktopSidebarContent(activity, callbacks)}
        </SideBar>
        <main className="isolate flex min-w-0 flex-1 flex-col overflow-hidden rounded-md border bg-background">
          <PageName />
          {/* A centred column doesn't move when the scroll bar appears. */}
          <div className="min-h-0 flex-1 overflow-auto has-[>[data-column]]:[scrollbar-gutter:stable]">
            {children}
          </div>
          <LeftoverTexts />
          <WorkspaceBottomPanel />
        </main>
      </div>

      <CommandPalette open={paletteOpen} onOpenChange={setPaletteOpen} />
      <AddRunnerModal open={addRunner.isOpen} onClose={addRunner.close} onCreated={addRunner.commit} />
      <ImportRepositoryModal
        open={importRepository.isOpen}
        onClose={importRepository.close}
        onImported={importRepository.commit}
      />
      <CreateChannelDialog
        open={createChannelOpen}
        onOpenChange={setCreateChannelOpen}
        onCreated={(channelId) => {
          // First of all: an open dialog keeps the focus from the new channel's message field.
          flushSync(() => setCreateChannelOpen(false));
          // By now `flushSync` has put the closed dialog into the DOM; an ordinary state update
          // would still be waiting for the handler to end.
          useChannelStore.getState().setSelectedChannelId(channelId);
        }}
      />
    </div>
  );
}
