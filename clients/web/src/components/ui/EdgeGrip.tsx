// The edge of a panel, which the user drags or moves with the arrow keys. Put it into the panel that it resizes.
import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { cn } from './class-names.ts';

const KEY_STEP = 16;

const LOOKS = {
  right: '-right-0.5 inset-y-0 w-1 cursor-col-resize',
  top: '-top-0.5 inset-x-0 h-1 cursor-row-resize',
};

export interface EdgeGripProps {
  edge: keyof typeof LOOKS;
  /** Names the panel. */
  label: string;
  /** The panel's width or height, in pixels. */
  size: number;
  /** Read at every move. In a window that is too small for both, `max` wins. */
  limits: () => { min: number; max: number };
  onResize: (size: number) => void;
}

export function EdgeGrip({ edge, label, size, limits, onResize }: EdgeGripProps) {
  const [dragging, setDragging] = useState(false);
  const { min, max } = limits();
  const resize = (wanted: number) => {
    const present = limits();
    onResize(Math.min(Math.max(wanted, present.min), present.max));
  };

  const followPointer = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) => {
    const panel = currentTarget.offsetParent?.getBoundingClientRect();
    if (!dragging || !panel) return;
    resize(edge === 'right' ? clientX - panel.left : panel.bottom - clientY);
  };

  const followKeys = (event: KeyboardEvent) => {
    const [grow, shrink] = edge === 'right' ? ['ArrowRight', 'ArrowLeft'] : ['ArrowUp', 'ArrowDown'];
    if (event.key !== grow && event.key !== shrink) return;
    event.preventDefault();
    resize(size + (event.key === grow ? KEY_STEP : -KEY_STEP));
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be dragged
    <div
      role="separator"
      aria-label={label}
      aria-orientation={edge === 'right' ? 'vertical' : 'horizontal'}
      aria-valuenow={size}
      aria-valuemin={min}
      aria-valuemax={max}
      tabIndex={0}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        setDragging(true);
      }}
      onPointerMove={followPointer}
      onLostPointerCapture={() => setDragging(false)}
      onKeyDown={followKeys}
      className={cn(
        'focus-ring absolute z-10 touch-none rounded-full hover:bg-ring/60',
        LOOKS[edge],
        dragging && 'bg-ring/60',
      )}
    />
  );
}
