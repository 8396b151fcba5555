// A collapsible section of filters, and its rows with the number of matching tickets.
import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { cn } from '@/components/ui/class-names.ts';

/**
 * The section holds no state: its owner keeps `expanded` and changes it in `onExpandedChange`.
 */
export interface FilterSectionProps {
  title: string;
  expanded: boolean;
  onExpandedChange: (expanded: boolean) => void;
  /**
   * Shown in the header when above 0, so active filters can be noticed while the section is
   * collapsed.
   */
  selectedCount: number;
  showBorder?: boolean;
  children: ReactNode;
}

/**
 * The children are unmounted while collapsed and lose their own state. What must survive, such as
 * `showAll` of the repositories, belongs in the component that renders the section.
 */
export function FilterSection({
  title,
  expanded,
  onExpandedChange,
  selectedCount,
  showBorder = false,
  children,
}: FilterSectionProps) {
  const Chevron = expanded ? ChevronDown : ChevronRight;
  return (
    <section className={cn('px-2 py-1', showBorder && 'border-t')}>
      <button
        type="button"
        aria-expanded={expanded}
        onClick={() => onExpandedChange(!expanded)}
        className="focus-ring flex h-8 w-full cursor-default items-center gap-2 rounded-md px-2 text-left font-medium hover:bg-accent"
      >
        <span className="flex-1 truncate">{title}</span>
        {selectedCount > 0 && (
          <span className="rounded-sm bg-primary/10 px-1.5 text-primary text-xs tabular-nums">
            {selectedCount}
          </span>
        )}
        <Chevron className="size-4 text-muted-foreground" />
      </button>
      {expanded && children}
    </section>
  );
}

export interface FilterRowProps {
  icon: ReactNode;
  label: string;
  /**
   * Undefined leaves out the number, while 0 is printed. A lookup in a map from `countBy` gives
   * undefined for a value without tickets.
   */
  count: number | undefined;
  checked: boolean;
  /**
   * Passes no new value, so the owner has to work out from its own selection whether to add or
   * remove.
   */
  onToggle: () => void;
  muted?: boolean;
}

/**
 * The label wraps the whole row, so a click on the icon, text or number also toggles the box.
 */
export function FilterRow({ icon, label, count, checked, onToggle, muted = false }: FilterRowProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the box in it is its control
    <label className="flex h-7 cursor-default items-center gap-2 rounded-md px-2 hover:bg-accent">
      <Checkbox checked={checked} onCheckedChange={onToggle} />
      {icon}
      <span className={cn('min-w-0 flex-1 truncate', muted && 'text-muted-foreground')}>{label}</span>
      {count !== undefined && <span className="text-muted-foreground text-xs tabular-nums">{count}</span>}
    </label>
  );
}
