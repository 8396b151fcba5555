// The line between two panes, dragged with the pointer or moved with the arrow keys. It shows when the pointer or the focus
// is on it.
import type { KeyboardEvent, PointerEvent } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { moveSeparator, type PlacedSeparator } from '@/lib/workspace/pane-layout.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/**
 * Turns a pointer drag or an arrow key into new split sizes in the workspace store. Both ways
 * express the movement as a percentage of the split and go through the same resize step, which
 * lets moveSeparator work out the sizes and stores them under the split's id. The handle keeps no
 * position of its own: it is drawn from the separator it is given.
 */
const KEY_STEP = 2;

export function ResizeHandle({ separator }: { separator: PlacedSeparator }) {
  const { split, index, rect, length } = separator;
  const isHorizontal = split.direction === 'horizontal';

  const resize = (sizes: readonly number[], percent: number) => {
    const moved = moveSeparator(sizes, index, percent);
    useWorkspaceStore.getState().updateSplitSizes(split.id, moved);
  };

  const startDrag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const handle = event.currentTarget;
    // The handle is positioned absolutely, so this is the nearest positioned ancestor, the box
    // that the percentages in its style refer to.
    const grid = handle.offsetParent;
    if (!grid) return;
    const start = isHorizontal ? event.clientX : event.clientY;
    // The length is the split's share of the grid in percent. In a grid 1000 pixels wide a length
    // of 50 makes 500 pixels, so a move of 50 pixels counts as 10 percent.
    const pixels = ((isHorizontal ? grid.clientWidth : grid.clientHeight) * length) / 100;
    handle.setPointerCapture(event.pointerId);
    // The sizes are those of the render in which the drag began, and the offset is measured from
    // the start too. With the latest sizes each move would add the earlier movement again.
    handle.onpointermove = (move) => {
      resize(split.sizes, (((isHorizontal ? move.clientX : move.clientY) - start) / pixels) * 100);
    };
    handle.onlostpointercapture = () => {
      handle.onpointermove = null;
    };
  };

  const moveByKey = (event: KeyboardEvent) => {
    const [back, forth] = isHorizontal ? ['ArrowLeft', 'ArrowRight'] : ['ArrowUp', 'ArrowDown'];
    if (event.key !== back && event.key !== forth) return;
    event.preventDefault();
    resize(split.sizes, event.key === back ? -KEY_STEP : KEY_STEP);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      role="separator"
      tabIndex={0}
      aria-label="Resize panes"
      aria-orientation={isHorizontal ? 'vertical' : 'horizontal'}
      aria-valuenow={Math.round(split.sizes[index] ?? 0)}
      onPointerDown={startDrag}
      onKeyDown={moveByKey}
      style={{
        left: `${rect.left}%`,
        top: `${rect.top}%`,
        [isHorizontal ? 'height' : 'width']: `${isHorizontal ? rect.height : rect.width}%`,
      }}
      className={cn(
        'group absolute z-10 flex touch-none justify-center outline-none',
        isHorizontal
          ? '-translate-x-1/2 w-2 cursor-col-resize py-1'
          : '-translate-y-1/2 h-2 cursor-row-resize items-center px-1',
      )}
    >
      <span
        className={cn(
          'rounded-full transition-colors delay-75 group-hover:bg-primary group-focus-visible:bg-ring group-active:bg-primary',
          isHorizontal ? 'h-full w-0.5' : 'h-0.5 w-full',
        )}
      />
    </div>
  );
}
