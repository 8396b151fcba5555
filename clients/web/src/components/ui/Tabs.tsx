// Tabs: a strip of buttons and the panel of the selected one. Other panels aren't rendered.
import { type ComponentProps, createContext, type KeyboardEvent, useContext, useId } from 'react';
import { cn } from './class-names.ts';
import { chosenSegmentLook, otherSegmentLook, segmentLook, segmentStripLook } from './segment-look.ts';
import { type ChosenValueOptions, useChosenValue } from './use-chosen-value.ts';

/**
 * `Tabs` holds the selected value and hands it down by context, with the function that changes it
 * and a prefix for ids. A click on a trigger selects its value, and the content with the same
 * value renders its panel. The strip's key handler moves the focus and leaves the selection alone.
 * The strip, the triggers and the panels throw when they are rendered outside `Tabs`.
 */
interface TabsState {
  selected: string;
  select: (value: string) => void;
  /** Prefix of the ids that connect buttons and panels. */
  baseId: string;
}

const TabsContext = createContext<TabsState | undefined>(undefined);

function useTabs(): TabsState {
  const state = useContext(TabsContext);
  if (!state) throw new Error('Tabs components must be used within a Tabs provider');
  return state;
}

export type TabsProps = Omit<ComponentProps<'div'>, 'defaultValue'> & ChosenValueOptions;

export function Tabs({ value, defaultValue, onValueChange, className, ...rest }: TabsProps) {
  const [selected, select] = useChosenValue({ value, defaultValue, onValueChange });
  const baseId = useId();
  return (
    <TabsContext value={{ selected, select, baseId }}>
      <div {...rest} className={cn('w-full', className)} />
    </TabsContext>
  );
}

/** Arrow keys, Home and End move the focus along the strip; Enter or the space bar selects. */
function moveFocus(event: KeyboardEvent<HTMLDivElement>) {
  // Read from the page at each key press, so the order is that of the page and disabled tabs are
  // passed over.
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]:not(:disabled)')];
  const current = tabs.indexOf(document.activeElement as HTMLElement);
  // The focus is on something else in the strip, which keeps its keys.
  if (current < 0) return;
  const target = { ArrowLeft: current - 1, ArrowRight: current + 1, Home: 0, End: -1 }[event.key];
  if (target === undefined) return;
  event.preventDefault();
  // Both ends wrap. With three tabs, right of the last is 3 % 3 = 0, the first; left of the first
  // is -1, which `%` leaves negative and `at` reads as the last.
  tabs.at(target % tabs.length)?.focus();
}

export interface TabsListProps extends ComponentProps<'div'> {
  size?: 'default' | 'sm';
}

export function TabsList({ size = 'default', className, onKeyDown, ...rest }: TabsListProps) {
  // Called for its error alone: the strip needs nothing from the context.
  useTabs();
  return (
    <div
      {...rest}
      role="tablist"
      data-size={size}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        moveFocus(event);
      }}
      className={cn(segmentStripLook, className)}
    />
  );
}

export interface TabsTriggerProps extends ComponentProps<'button'> {
  value: string;
}

export function TabsTrigger({ value, className, onClick, ...rest }: TabsTriggerProps) {
  const { selected, select, baseId } = useTabs();
  // Other panels are not in the page, so `aria-controls` is left out unless this tab is the
  // selected one.
  const active = selected === value;
  return (
    <button
      id={`${baseId}-tab-${value}`}
      aria-controls={active ? `${baseId}-panel-${value}` : undefined}
      {...rest}
      type="button"
      role="tab"
      aria-selected={active}
      data-state={active ? 'active' : 'inactive'}
      onClick={(event) => {
        onClick?.(event);
        select(value);
      }}
      className={cn(
        segmentLook,
        'focus-ring disabled:pointer-events-none disabled:opacity-50',
        active ? chosenSegmentLook : otherSegmentLook,
        className,
      )}
    />
  );
}

export interface TabsContentProps extends ComponentProps<'div'> {
  value: string;
}

export function TabsContent({ value, className, ...rest }: TabsContentProps) {
  const { selected, baseId } = useTabs();
  // Leaving a tab unmounts its panel, and state kept inside the children is lost with it.
  if (selected !== value) return null;
  return (
    <div
      id={`${baseId}-panel-${value}`}
      aria-labelledby={`${baseId}-tab-${value}`}
      {...rest}
      role="tabpanel"
      data-state="active"
      className={cn('mt-2', className)}
    />
  );
}
