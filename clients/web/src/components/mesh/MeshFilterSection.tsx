// One filter of the mesh: its options, each with its number of pods.
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { cn } from '@/components/ui/class-names.ts';
import type { MeshFilterOption } from './mesh-filters.ts';

export interface MeshFilterSectionProps {
  title: string;
  options: readonly MeshFilterOption[];
  selected: ReadonlySet<string>;
  onToggle: (id: string) => void;
}

export function MeshFilterSection({ title, options, selected, onToggle }: MeshFilterSectionProps) {
  if (options.length === 0) return null;
  return (
    <section aria-label={title} className="px-2 pb-3">
      <h3 className="px-2 py-1 font-medium text-muted-foreground text-xs uppercase tracking-wider">
        {title}
      </h3>
      {options.map(({ id, label, count, dotColor, title: hint }) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the check box is the kit's, a button inside of the label
        <label
          key={id}
          title={hint}
          className="flex h-8 items-center gap-2 rounded-md px-2 text-control hover:bg-accent"
        >
          <Checkbox checked={selected.has(id)} onCheckedChange={() => onToggle(id)} />
          {dotColor && <span className={cn('size-2 shrink-0 rounded-full', dotColor)} />}
          <span className="min-w-0 flex-1 truncate">{label}</span>
          <span className="text-muted-foreground text-xs tabular-nums">{count}</span>
        </label>
      ))}
    </section>
  );
}
