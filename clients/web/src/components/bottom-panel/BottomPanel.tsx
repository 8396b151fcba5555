// Details of the active pane's pod, in a panel along the bottom of the workspace.
import { ChevronDown, ChevronUp, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { EdgeGrip } from '@/components/ui/EdgeGrip.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { focusPaneContent } from '@/components/workspace/pane-focus.ts';
import { endWriting } from '@/lib/focus/writing.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { type BottomPanelTab, useIDEStore } from '@/lib/layout/ide-store.ts';
import { useBottomPanelData } from '@/lib/layout/use-bottom-panel-data.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { ActivityTabContent } from './ActivityTabContent.tsx';
import { ChannelsTabContent } from './ChannelsTabContent.tsx';
import { DeliveryTabContent } from './DeliveryTabContent.tsx';
import { InfoTabContent } from './InfoTabContent.tsx';
import { PanelTabs } from './PanelTabs.tsx';

/**
 * Draws a bar of tabs that stays visible while the panel is folded, and below it the content of
 * the chosen tab while the panel is open. Open state, height and tab live in the IDE store,
 * whereas the open channel is local state of BottomPanel and so outlives the content, which is
 * unmounted on folding. Data about the active pod is gathered once by useBottomPanelData and
 * handed down through TabContent. Whatever removes focused content first hands the focus to the
 * pane.
 */
const AutopilotPanelContent = onDemand(
  async () => {
    const panel = await import('@/components/autopilot/AutopilotPanel.tsx');
    // The module has a named export, while the loader is given an object with a default one, as
    // with React's lazy components.
    return { default: panel.AutopilotPanelContent };
  },
  <CenteredSpinner />,
);

/**
 * A function rather than a constant, so that the upper limit follows the window's present height:
 * 600 for a window 1000 pixels high, 480 for one of 800.
 */
const heightLimits = () => ({ min: 100, max: window.innerHeight * 0.6 });

export function BottomPanel({ className }: { className?: string }) {
  const t = useTranslations();
  const open = useIDEStore((state) => state.bottomPanelOpen);
  const height = useIDEStore((state) => state.bottomPanelHeight);
  const tab = useIDEStore((state) => state.bottomPanelTab);
  const { setBottomPanelHeight, setBottomPanelOpen, setBottomPanelTab, toggleBottomPanel } =
    useIDEStore.getState();
  const data = useBottomPanelData();
  /** Stays while the panel is folded and while other pods are selected. */
  const [channelId, setChannelId] = useState<number | null>(null);

  const { fetchTopology } = data;
  const hasTopology = data.topology !== null;
  // Asks for the topology while there is none. The effect depends on its presence, not on the
  // object itself, so replacing one topology by another starts no further fetch.
  useEffect(() => {
    if (!hasTopology) fetchTopology();
  }, [hasTopology, fetchTopology]);

  const content = useRef<HTMLDivElement>(null);
  /** Before it is replaced or folded. What the user typed next would go nowhere. */
  const leaveContent = () => {
    // Focus elsewhere, for instance in a terminal or on a tab button, is left alone. While the
    // panel is folded the ref is null and nothing happens.
    if (content.current?.contains(document.activeElement)) focusPaneContent();
  };
  // Choosing a tab also unfolds the panel, even if that tab was already selected. The focus has to
  // be moved before the store changes, because the old content must still be mounted for
  // leaveContent to find the focus in it. With channel 7 open, a click on 'channels' keeps it,
  // whereas going to 'info' and back ends at the list of channels.
  const choose = (next: BottomPanelTab) => {
    if (next !== tab) leaveContent();
    setBottomPanelTab(next);
    setBottomPanelOpen(true);
    if (next !== 'channels') setChannelId(null);
  };

  return (
    <section
      style={open ? { height } : undefined}
      className={cn('@container relative flex shrink-0 flex-col border-t', className)}
    >
      {open && (
        <EdgeGrip
          edge="top"
          label={t('common.regions.bottomPanel')}
          size={height}
          limits={heightLimits}
          onResize={setBottomPanelHeight}
        />
      )}
      <div className="flex h-8 shrink-0 items-center gap-1 px-2">
        <PanelTabs
          selected={tab}
          open={open}
          hasAutopilot={Boolean(data.activeAutopilot)}
          onChoose={choose}
          t={t}
        />
        <span className="flex-1" />
        <IconButton
          label={t(open ? 'ide.bottomPanel.collapse' : 'ide.bottomPanel.expand')}
          side="top"
          onClick={() => {
            // Must come before the toggle: once the content is unmounted, the browser has dropped
            // its focus and the check in leaveContent finds nothing.
            leaveContent();
            toggleBottomPanel();
          }}
          className="size-6"
        >
          {open ? <ChevronDown /> : <ChevronUp />}
        </IconButton>
        {open && (
          <IconButton
            label={t('common.close')}
            side="top"
            onClick={() => {
              // The focused button disappears with the panel; the user types on in the pane.
              focusPaneContent();
              // Sets the state outright instead of toggling it, so a repeated call cannot open the
              // panel again.
              setBottomPanelOpen(false);
            }}
            className="size-6"
          >
            <X />
          </IconButton>
        )}
      </div>
      {open && (
        <div ref={content} className="min-h-0 flex-1 overflow-y-auto border-t">
          <TabContent tab={tab} data={data} channelId={channelId} onChannelChange={setChannelId} t={t} />
        </div>
      )}
    </section>
  );
}

interface TabContentProps {
  tab: BottomPanelTab;
  data: ReturnType<typeof useBottomPanelData>;
  channelId: number | null;
  onChannelChange: (channelId: number | null) => void;
  t: Translator;
}

/**
 * Picks the content for the selected tab and passes each one just the part of the data it needs.
 * Only the selected tab is mounted, so local state inside a tab is lost on switching; what has to
 * survive belongs in BottomPanel.
 */
function TabContent({ tab, data, channelId, onChannelChange, t }: TabContentProps) {
  // Without a current organization the slug is empty, and InfoTabContent then shows its rows
  // without links.
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const { selectedPodKey, currentPod } = data;
  switch (tab) {
    case 'channels':
      return (
        <ChannelsTabContent
          selectedPodKey={selectedPodKey}
          podChannels={data.podChannels}
          selectedChannelId={channelId}
          onChannelClick={(id) => {
            // The channel's message field takes the focus from the terminal.
            endWriting();
            onChannelChange(id);
          }}
          onBackToList={() => onChannelChange(null)}
          t={t}
        />
      );
    case 'activity':
      return (
        <ActivityTabContent
          selectedPodKey={selectedPodKey}
          incomingBindings={data.incomingBindings}
          outgoingBindings={data.outgoingBindings}
          getPodInfo={data.getPodInfo}
          t={t}
        />
      );
    case 'autopilot':
      return <AutopilotPanelContent podKey={selectedPodKey} />;
    case 'delivery':
      return <DeliveryTabContent selectedPodKey={selectedPodKey} pod={currentPod} t={t} />;
    case 'info':
      return <InfoTabContent selectedPodKey={selectedPodKey} pod={currentPod} orgSlug={orgSlug} t={t} />;
    default:
      return null;
  }
}
