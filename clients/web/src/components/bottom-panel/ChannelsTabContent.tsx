// The channels that the pod has joined, and the one that is open.
import type { CachedMeshChannel } from '@corvantile/state/mesh/mesh-records.ts';
import { ChevronRight, Hash, MessageSquare, Users } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { ChannelDetailView } from './ChannelDetailView.tsx';
import { PanelHint, SelectPodFirst } from './PanelHint.tsx';

/**
 * Switches between the list of channels the selected pod has joined and the view of one open
 * channel. Which channel is open is decided by the parent: a click on a row or on the back button
 * only reports through the callbacks, and the new selectedChannelId then changes what is drawn.
 */
export interface ChannelsTabContentProps {
  selectedPodKey: string | null;
  podChannels: readonly CachedMeshChannel[];
  /** Shown whichever pod is selected. */
  selectedChannelId: number | null;
  onChannelClick: (channelId: number) => void;
  onBackToList: () => void;
  t: Translator;
}

export function ChannelsTabContent({
  selectedPodKey,
  podChannels,
  selectedChannelId,
  onChannelClick,
  onBackToList,
  t,
}: ChannelsTabContentProps) {
  // Checked before the pod, so an open channel stays in view when the pod is deselected or another
  // one is selected that hasn't joined it. The key remounts the view for another channel, so no
  // local state passes from one conversation to the next.
  if (selectedChannelId !== null) {
    return (
      <ChannelDetailView key={selectedChannelId} channelId={selectedChannelId} onBack={onBackToList} t={t} />
    );
  }
  if (!selectedPodKey) return <SelectPodFirst t={t} />;
  if (podChannels.length === 0)
    return <PanelHint icon={<MessageSquare />} text={t('ide.bottomPanel.noChannels')} />;
  return (
    <div className="p-2">
      <p className="px-2 py-1 text-muted-foreground text-xs">
        {t('ide.bottomPanel.podChannels', { count: podChannels.length })}
      </p>
      {podChannels.map(({ id, name, pod_keys }) => (
        <button key={id} type="button" onClick={() => onChannelClick(id)} className={cn(rowLook, 'w-full')}>
          <Hash />
          <span className="min-w-0 flex-1 truncate">{name}</span>
          <span className="flex shrink-0 items-center gap-1 text-muted-foreground text-xs">
            <Users className="size-3.5" />
            {t('ide.bottomPanel.members')}: {pod_keys.length}
          </span>
          <ChevronRight />
        </button>
      ))}
    </div>
  );
}
