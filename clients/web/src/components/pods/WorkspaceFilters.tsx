// Whose pods, and in which state.
import { cn } from '@/components/ui/class-names.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { SidebarFilter } from '@/lib/pods/pod-store.ts';

export interface WorkspaceFiltersProps {
  filter: SidebarFilter;
  onFilterChange: (filter: SidebarFilter) => void;
  /** Only they see everybody's pods. */
  isAdmin: boolean;
  t: Translator;
}

export function WorkspaceFilters({ filter, onFilterChange, isAdmin, t }: WorkspaceFiltersProps) {
  const filters: SidebarFilter[] = isAdmin ? ['mine', 'org', 'completed'] : ['mine', 'completed'];
  return (
    <div className="flex gap-1 rounded-md bg-muted p-0.5">
      {filters.map((each) => (
        <button
          key={each}
          type="button"
          aria-pressed={each === filter}
          onClick={() => onFilterChange(each)}
          className={cn(
            'focus-ring h-7 min-w-0 flex-1 cursor-default truncate rounded-sm px-2 font-medium text-xs',
            each === filter ? 'bg-background shadow-sm' : 'text-muted-foreground hover:text-foreground',
          )}
        >
          {t(`workspace.filters.${each}`)}
        </button>
      ))}
    </div>
  );
}
