// A row of the palette: an icon, a name and a note.
import { Command as Menu } from 'cmdk';
import { ArrowRight, type LucideIcon } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';

export interface PaletteRowProps {
  /** Unique in the list; the typed text is matched against it and the keywords. */
  value: string;
  keywords?: string[];
  icon: LucideIcon;
  name: string;
  note?: string;
  mono?: boolean;
  /** For rows that open a record. */
  withArrow?: boolean;
  onSelect: () => void;
}

export function PaletteRow({
  value,
  keywords,
  icon: Icon,
  name,
  note,
  mono,
  withArrow,
  onSelect,
}: PaletteRowProps) {
  return (
    <Menu.Item
      value={value}
      keywords={keywords}
      onSelect={onSelect}
      className="group flex cursor-default select-none items-center gap-3 rounded-md px-2 py-1.5 data-[selected=true]:bg-accent"
    >
      <Icon className="size-4 shrink-0 text-muted-foreground" />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className={cn('truncate', mono && 'font-mono')}>{name}</span>
        {note && <span className="truncate text-muted-foreground text-xs">{note}</span>}
      </span>
      {withArrow && (
        <ArrowRight className="size-4 shrink-0 text-muted-foreground opacity-0 group-data-[selected=true]:opacity-100" />
      )}
    </Menu.Item>
  );
}
