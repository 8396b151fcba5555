// A radio button for a server.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';

/**
 * Renders one choice of server as a radio button inside its label, so a click anywhere on the row
 * selects it. The rows share the input name `kind` and so form one group for the keyboard. The
 * input's own outline is off, as the row draws the focus ring.
 */
export interface PresetRowProps {
  label: string;
  /** The address, or a description for the server that the user enters. */
  url: ReactNode;
  /**
   * Owned by the parent, which must check one row at a time; the row keeps no state.
   */
  checked: boolean;
  onSelect: () => void;
}

export function PresetRow({ label, url, checked, onSelect }: PresetRowProps) {
  return (
    <label
      className={cn(
        'flex items-center gap-3 rounded-md border px-3 py-2.5 transition-colors',
        'has-focus-visible:outline-2 has-focus-visible:outline-ring has-focus-visible:outline-offset-1',
        checked ? 'border-primary bg-primary/10' : 'hover:bg-accent',
      )}
    >
      <input
        type="radio"
        name="kind"
        checked={checked}
        onChange={onSelect}
        className="size-4 shrink-0 accent-(--primary-fill) outline-none"
      />
      <span className="min-w-0">
        <span className="block font-medium text-control">{label}</span>
        <span className="block truncate text-muted-foreground text-xs">{url}</span>
      </span>
    </label>
  );
}
