// A box that opens below or above its trigger, within the window. Escape and a click elsewhere close it. Its content can use
// the available height as `--popover-room`.
import {
  type ComponentProps,
  type CSSProperties,
  cloneElement,
  isValidElement,
  type ReactElement,
  type MouseEvent as ReactMouseEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { cn } from './class-names.ts';
import { usePopoverFocus } from './popover-focus.ts';
import { placeUnder } from './popover-position.ts';
import { PopoverContext, usePopover } from './popover-state.ts';
import { useEscape } from './use-escape.ts';

/**
 * Popover keeps the open state and a ref to the trigger's element in a context that the trigger
 * and the content share. The trigger flips the state. While it is open, the content mounts an
 * inner component that measures the trigger, places a fixed box through a portal, and listens for
 * Escape and for presses outside. Those listeners live and die with the box. The trigger's ref has
 * to be filled before the box is placed, since the box stays hidden until it has a position.
 */
export interface PopoverProps {
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  children?: ReactNode;
}

export function Popover({ open, onOpenChange, children }: PopoverProps) {
  const [stored, setStored] = useState(false);
  const triggerRef = useRef<HTMLElement>(null);
  const setOpen = (next: boolean) => {
    // With `open` given, even as false, the parent owns the state: only the callback runs, and
    // nothing changes until the parent passes a new `open`.
    if (open === undefined) setStored(next);
    onOpenChange?.(next);
  };
  return (
    <PopoverContext value={{ open: open ?? stored, setOpen, triggerRef }}>
      <div className="relative inline-block">{children}</div>
    </PopoverContext>
  );
}

export interface PopoverTriggerProps {
  /** The single child itself becomes the trigger. */
  asChild?: boolean;
  children?: ReactNode;
}

interface TriggerChildProps {
  ref?: Ref<HTMLElement>;
  onClick?: (event: ReactMouseEvent<HTMLElement>) => void;
}

export function PopoverTrigger({ asChild, children }: PopoverTriggerProps) {
  const { open, setOpen, triggerRef } = usePopover();
  const state = { 'aria-haspopup': 'dialog', 'aria-expanded': open } as const;
  if (asChild && isValidElement(children)) {
    const child = children as ReactElement<TriggerChildProps>;
    const { ref: childRef, onClick } = child.props;
    return cloneElement(child, {
      ...state,
      // cloneElement replaces the child's own ref, so the element is handed on to that one too.
      // Its result is returned because a ref function may give React a cleanup.
      ref: (element: HTMLElement | null) => {
        triggerRef.current = element;
        return fillRef(childRef, element);
      },
      // The state flips before the child's handler runs, so that handler can't prevent it.
      onClick: (event: ReactMouseEvent<HTMLElement>) => {
        setOpen(!open);
        onClick?.(event);
      },
    });
  }
  return (
    <button
      {...state}
      ref={(element) => {
        triggerRef.current = element;
      }}
      type="button"
      onClick={() => setOpen(!open)}
      className="focus-ring rounded-md"
    >
      {children}
    </button>
  );
}

function fillRef(ref: Ref<HTMLElement> | undefined, element: HTMLElement | null) {
  if (typeof ref === 'function') return ref(element);
  if (ref) ref.current = element;
}

export interface PopoverContentProps extends ComponentProps<'div'> {
  align?: 'start' | 'center' | 'end';
  /** "top" for triggers at the bottom of the window. */
  side?: 'bottom' | 'top';
  /** Pixels between the trigger and the box. */
  sideOffset?: number;
}

/**
 * Unmounting on close drops the listeners and the old position, so each opening measures afresh.
 */
export function PopoverContent(props: PopoverContentProps) {
  const { open } = usePopover();
  return open ? <OpenPopover {...props} /> : null;
}

function OpenPopover({
  align = 'center',
  side = 'bottom',
  sideOffset = 4,
  className,
  style,
  ...rest
}: PopoverContentProps) {
  const { setOpen, triggerRef } = usePopover();
  const boxRef = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<CSSProperties>();
  // The listener for outside presses is bound once, while `setOpen` is new on each render of
  // Popover. The ref lets that listener reach the latest one.
  const close = useRef(() => {});
  close.current = () => setOpen(false);

  // A layout effect runs before the browser paints, so the box is measured while hidden and first
  // seen in its place.
  useLayoutEffect(() => {
    const place = () => {
      const trigger = triggerRef.current?.getBoundingClientRect();
      const box = boxRef.current;
      if (trigger && box) {
        const { left, top } = placeUnder(trigger, box.offsetWidth, window.innerWidth, { align, sideOffset });
        // In a window 800 high, with a trigger at top 700 and an offset of 4, `bottom` is 104: the
        // box ends at 696, 4 pixels above the trigger. The room is then 700 - 8 = 692.
        const bottom = window.innerHeight - trigger.top + sideOffset;
        const room = side === 'top' ? trigger.top : window.innerHeight - top;
        const height = { '--popover-room': `${room - 2 * sideOffset}px` };
        setPosition({ left, ...height, ...(side === 'top' ? { bottom } : { top }) });
      }
    };
    place();
    window.addEventListener('resize', place);
    // Scroll events of inner containers don't bubble, so they are caught in the capture phase.
    window.addEventListener('scroll', place, true);
    return () => {
      window.removeEventListener('resize', place);
      window.removeEventListener('scroll', place, true);
    };
  }, [align, side, sideOffset, triggerRef]);

  useEffect(() => {
    const closeOnPressOutside = (event: MouseEvent) => {
      const target = event.target as Node;
      // Presses on the trigger are left out: closing here would let the click that follows open
      // the box again.
      if (!boxRef.current?.contains(target) && !triggerRef.current?.contains(target)) close.current();
    };
    document.addEventListener('mousedown', closeOnPressOutside);
    return () => document.removeEventListener('mousedown', closeOnPressOutside);
  }, [triggerRef]);
  usePopoverFocus(boxRef, position !== undefined);
  // Escape gives the focus back to the trigger, since the box that may hold it is about to be
  // removed.
  useEscape(() => {
    setOpen(false);
    triggerRef.current?.focus();
    return true;
  });

  // A modal dialog blocks focus and clicks outside of itself, so its popovers are rendered inside.
  const dialog = triggerRef.current?.closest('[role=dialog], [role=alertdialog]');
  return createPortal(
    <div
      tabIndex={-1}
      {...rest}
      ref={boxRef}
      style={{ ...style, ...position, visibility: position ? undefined : 'hidden' }}
      className={cn(
        'fixed z-[60] min-w-32 animate-appear rounded-md border bg-popover p-4 text-popover-foreground shadow-popover outline-none',
        className,
      )}
    />,
    dialog ?? document.body,
  );
}
