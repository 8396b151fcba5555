// The filters of the pod list.
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { SidebarFilter } from '@/lib/pods/pod-store.ts';

export interface WorkspaceFiltersProps {
  filter: SidebarFilter;
  onFilterChange: (filter: SidebarFilter) => void;
  /** Only admins can list the pods of other members. */
  isAdmin: boolean;
  t: Translator;
}

export function WorkspaceFilters({ filter, onFilterChange, isAdmin, t }: WorkspaceFiltersProps) {
  // The order here is the order on screen. Each value is also the end of a translation key, as in
  // `workspace.filters.mine`, so a new filter needs a text there. For a user who isn't an admin,
  // `org` matches none of the options.
  const filters: SidebarFilter[] = isAdmin ? ['mine', 'org', 'completed'] : ['mine', 'completed'];
  return (
    <SegmentedControl
      label={t('workspace.filters.label')}
      size="sm"
      value={filter}
      onValueChange={onFilterChange}
      options={filters.map((value) => ({ value, label: t(`workspace.filters.${value}`) }))}
      className="grid auto-cols-auto"
    />
  );
}
