// The top of a side panel with a list: a search field, an add button and a refresh button.
import { Plus, RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Button } from './Button.tsx';
import { cn } from './class-names.ts';
import { IconButton } from './IconButton.tsx';
import { SearchField } from './SearchField.tsx';

export interface PanelToolsProps {
  search: string;
  onSearchChange: (search: string) => void;
  searchPlaceholder: string;
  addLabel: string;
  onAdd: () => void;
  /** Settles when the request is over, whether it succeeded or not. */
  onRefresh: () => Promise<unknown>;
  /** Filters, below. */
  children?: ReactNode;
}

export function PanelTools({
  search,
  onSearchChange,
  searchPlaceholder,
  addLabel,
  onAdd,
  onRefresh,
  children,
}: PanelToolsProps) {
  const t = useTranslations('common');
  const [refreshing, setRefreshing] = useState(false);
  const refresh = () => {
    setRefreshing(true);
    void onRefresh().finally(() => setRefreshing(false));
  };
  return (
    <div className="flex shrink-0 flex-col gap-2 p-2">
      <SearchField value={search} onValueChange={onSearchChange} placeholder={searchPlaceholder} />
      <div className="flex gap-2">
        <Button size="sm" variant="outline" className="min-w-0 flex-1" onClick={onAdd}>
          <Plus />
          <span className="truncate">{addLabel}</span>
        </Button>
        <IconButton size="lg" variant="outline" label={t('refresh')} disabled={refreshing} onClick={refresh}>
          <RefreshCw className={cn(refreshing && 'animate-spin')} />
        </IconButton>
      </div>
      {children}
    </div>
  );
}
