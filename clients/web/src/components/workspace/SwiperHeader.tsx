// Which terminal a narrow window shows, with arrows to the ones beside it.
import { ChevronLeft, ChevronRight, Scaling } from 'lucide-react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { usePodTitle } from './use-pod-title.ts';

/**
 * Draws the title and position of the shown terminal between its buttons, and leaves each action
 * to the caller's callbacks. The index counts from zero and is shown from one, so index 1 of 3
 * panes reads "2 / 3".
 */
export interface SwiperHeaderProps {
  /**
   * Missing while the index points at no pane; the title hook then gets undefined and the fallback
   * "Terminal".
   */
  podKey?: string;
  mobileActiveIndex: number;
  paneCount: number;
  /**
   * The swiper steps its index without a check of the range, so the disabled arrows at both ends
   * are what keep it inside.
   */
  onPrev: () => void;
  onNext: () => void;
  onSyncSize: () => void;
}

export function SwiperHeader({
  podKey,
  mobileActiveIndex,
  paneCount,
  onPrev,
  onNext,
  onSyncSize,
}: SwiperHeaderProps) {
  const title = usePodTitle(podKey, 'Terminal');
  return (
    <div data-pane-header className="flex h-10 shrink-0 items-center gap-1 px-1">
      <IconButton size="lg" label="Previous terminal" disabled={mobileActiveIndex === 0} onClick={onPrev}>
        <ChevronLeft />
      </IconButton>
      <div className="flex min-w-0 flex-1 items-baseline justify-center gap-2">
        <span className="truncate font-medium text-sm">{title}</span>
        <span className="shrink-0 text-muted-foreground text-xs tabular-nums">
          {mobileActiveIndex + 1} / {paneCount}
        </span>
      </div>
      <IconButton size="lg" label="Sync terminal size" onClick={onSyncSize}>
        <Scaling />
      </IconButton>
      <IconButton
        size="lg"
        label="Next terminal"
        disabled={mobileActiveIndex >= paneCount - 1}
        onClick={onNext}
      >
        <ChevronRight />
      </IconButton>
    </div>
  );
}
