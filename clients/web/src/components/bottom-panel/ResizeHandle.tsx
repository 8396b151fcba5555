// The upper edge of the bottom panel. It is dragged, or moved with the arrow keys.
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { clampPanelHeight } from './panel-height.ts';

/**
 * Lets the user change the stored height of the bottom panel by mouse or keyboard, both through
 * resize, which passes the wanted height and the window's height to clampPanelHeight before
 * storing it.
 */
const KEY_STEP = 16;

export function ResizeHandle() {
  const height = useIDEStore((state) => state.bottomPanelHeight);
  const handleRef = useRef<HTMLDivElement>(null);
  const [dragging, setDragging] = useState(false);
  const resize = (next: number) =>
    useIDEStore.getState().setBottomPanelHeight(clampPanelHeight(next, window.innerHeight));
  // The listeners below are attached once per drag, yet through this ref they call the resize of
  // the latest render.
  const latestResize = useRef(resize);
  latestResize.current = resize;

  useEffect(() => {
    if (!dragging) return;
    // Measured once as the drag starts, since only the upper edge moves. With the bottom at 800
    // and the pointer at 550, the height asked for is 250.
    const bottom = handleRef.current?.parentElement?.getBoundingClientRect().bottom ?? window.innerHeight;
    const follow = (event: MouseEvent) => latestResize.current(bottom - event.clientY);
    const end = () => setDragging(false);
    window.addEventListener('mousemove', follow);
    window.addEventListener('mouseup', end);
    return () => {
      window.removeEventListener('mousemove', follow);
      window.removeEventListener('mouseup', end);
    };
  }, [dragging]);

  const followKeys = (event: KeyboardEvent) => {
    // Other keys give undefined and keep their normal effect. From 200, ArrowUp asks for 216 and
    // ArrowDown for 184.
    const step = { ArrowUp: KEY_STEP, ArrowDown: -KEY_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    resize(height + step);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be dragged
    <div
      ref={handleRef}
      role="separator"
      aria-orientation="horizontal"
      aria-valuenow={height}
      tabIndex={0}
      onMouseDown={(event) => {
        // Keeps the browser from selecting text during the drag.
        event.preventDefault();
        setDragging(true);
      }}
      onKeyDown={followKeys}
      className={cn(
        'focus-ring absolute inset-x-0 -top-0.5 z-10 h-1 cursor-row-resize rounded-full hover:bg-ring/60',
        dragging && 'bg-ring/60',
      )}
    />
  );
}
