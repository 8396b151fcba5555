// The terminals of a narrow window, one at a time: a header with arrows, a dot for each, and swiping between them.
import { useDrag } from '@use-gesture/react';
import { useEffect, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useTerminalInput } from '@/lib/terminal/use-terminal-input.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { SwiperHeader } from './SwiperHeader.tsx';
import { swipeStep } from './swipe.ts';
import { NoTerminals } from './TerminalGrid.tsx';
import { TerminalPane } from './TerminalPane.tsx';

/** The emulator's text and its hidden input element: a drag there selects or scrolls. */
const TERMINAL_TEXT = '.xterm-screen, .xterm-helper-textarea';

export interface TerminalSwiperProps {
  onAddNew?: () => void;
  className?: string;
}

/**
 * Mounts the pane at the store's index and no other. The arrows, the dots and a finished swipe all
 * write that index, and the pane shown follows from it.
 */
export function TerminalSwiper({ onAddNew, className }: TerminalSwiperProps) {
  const panes = useWorkspaceStore((state) => state.panes);
  // Kept in the store apart from the list of panes, so it can point past the end after a pane was
  // closed.
  const index = useWorkspaceStore((state) => state.mobileActiveIndex);
  const setIndex = useWorkspaceStore((state) => state.setMobileActiveIndex);
  const removePane = useWorkspaceStore((state) => state.removePane);
  const { syncSize } = useTerminalInput();
  /** How far the terminal is dragged aside; null while it rests. */
  const [shift, setShift] = useState<number | null>(null);
  const count = panes.length;

  useEffect(() => {
    // Brings the index back into range: if the last of three panes is closed at index 2, the count
    // is 2 and the index becomes 1. A negative index becomes 0. With no panes it is left alone, as
    // there is nothing to point at.
    if (count > 0 && (index < 0 || index >= count)) setIndex(index < 0 ? 0 : count - 1);
  }, [count, index, setIndex]);

  // Each drag event becomes one of three steps: cancel ends the gesture, settle picks a pane,
  // shift moves the terminal along with the finger. The threshold of 10 pixels and the tap filter
  // keep small movements from counting as a swipe.
  const bindDrag = useDrag(
    ({ movement, direction: [direction], velocity: [velocity], last, cancel, event }) => {
      if (count < 2) return;
      // The target is usually an element deep inside the emulator, so its ancestors are searched
      // too.
      const isOnText = event.target instanceof Element && event.target.closest(TERMINAL_TEXT) !== null;
      const step = isOnText
        ? ({ kind: 'cancel' } as const)
        : swipeStep({ movement, direction, velocity, last }, index, count);
      if (step.kind === 'cancel') cancel();
      if (step.kind === 'settle') setIndex(step.index);
      // Only a shift keeps an offset. Settling and cancelling both set null, which also turns the
      // transition back on, so the terminal glides to its place; during the drag it is off and the
      // terminal follows at once.
      setShift(step.kind === 'shift' ? step.pixels : null);
    },
    { axis: 'lock', filterTaps: true, rubberband: true, threshold: 10 },
  );

  // Undefined in a render where the index is out of range, before the effect above has corrected
  // it. The header and the pane below allow for that.
  const pane = panes[index];
  if (count === 0) return <NoTerminals title="No terminals" onAddNew={onAddNew} />;
  // The pane is keyed by its id, so going to another terminal mounts a new TerminalPane. State
  // kept inside it, such as an open search, doesn't carry over.
  return (
    <div className={cn('flex h-full flex-col', className)}>
      <SwiperHeader
        podKey={pane?.podKey}
        mobileActiveIndex={index}
        paneCount={count}
        onPrev={() => setIndex(index - 1)}
        onNext={() => setIndex(index + 1)}
        onSyncSize={syncSize}
      />
      {count > 1 && (
        <div className="flex justify-center gap-1 pb-1.5">
          {panes.map(({ id }, position) => (
            <button
              key={id}
              type="button"
              aria-label={`Terminal ${position + 1}`}
              aria-current={position === index || undefined}
              onClick={() => setIndex(position)}
              className={cn(
                'focus-ring size-2 rounded-full',
                position === index ? 'bg-primary' : 'bg-boundary',
              )}
            />
          ))}
        </div>
      )}
      <div
        {...bindDrag()}
        className={cn(
          'min-h-0 flex-1 touch-pan-y',
          shift === null && 'transition-transform duration-200 ease-out',
        )}
        style={shift === null ? undefined : { transform: `translateX(${shift}px)` }}
      >
        {pane && (
          <TerminalPane
            key={pane.id}
            paneId={pane.id}
            podKey={pane.podKey}
            isActive
            showHeader={false}
            onClose={() => removePane(pane.id)}
            className="rounded-none border-0"
          />
        )}
      </div>
    </div>
  );
}
