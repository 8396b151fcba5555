// The buttons of the bottom panel's tabs, in the folded bar and in the open panel alike.
import { Activity, Bot, GitPullRequest, Info, type LucideIcon, MessageSquare } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { BottomPanelTab } from '@/lib/layout/ide-store.ts';

const TABS: readonly { id: BottomPanelTab; icon: LucideIcon }[] = [
  { id: 'channels', icon: MessageSquare },
  { id: 'activity', icon: Activity },
  { id: 'autopilot', icon: Bot },
  { id: 'delivery', icon: GitPullRequest },
  { id: 'info', icon: Info },
];

export interface PanelTabsProps {
  selected: BottomPanelTab;
  /** The panel shows the selected tab. */
  open: boolean;
  /** An autopilot drives the pod. */
  hasAutopilot: boolean;
  onChoose: (tab: BottomPanelTab) => void;
  t: Translator;
}

export function PanelTabs({ selected, open, hasAutopilot, onChoose, t }: PanelTabsProps) {
  return TABS.map(({ id, icon: Icon }) => {
    const isSelected = id === selected;
    const isDriven = id === 'autopilot' && hasAutopilot;
    return (
      <button
        key={id}
        type="button"
        aria-pressed={open && isSelected}
        title={t(`ide.bottomPanel.${id}`)}
        onClick={() => onChoose(id)}
        className={cn(
          'focus-ring flex h-6 shrink-0 cursor-default items-center gap-1.5 rounded-sm px-2 text-xs hover:text-foreground',
          isSelected ? 'text-foreground' : isDriven ? 'text-success' : 'text-muted-foreground',
          isSelected && open && 'bg-muted',
        )}
      >
        <Icon className="size-3.5" />
        {/* In a narrow panel only the selected tab has room for its name. */}
        <span className={cn(!isSelected && '@max-[30rem]:sr-only')}>{t(`ide.bottomPanel.${id}`)}</span>
        {isDriven && <span className="size-1.5 animate-pulse rounded-full bg-success" />}
      </button>
    );
  });
}
