// The rows of a list in a settings card, or what stands in their place.
import type { Key, ReactNode } from 'react';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import type { AsyncData } from '@/components/ui/use-async-data.ts';

export interface SettingsRowsProps<Item> {
  label: string;
  /** Rows that are there stay while they are fetched anew, and when that fails. */
  list: AsyncData<readonly Item[]>;
  keyOf: (item: Item) => Key;
  row: (item: Item) => ReactNode;
  empty: { icon: ReactNode; title: string };
  /** Why nothing could be loaded. */
  failure: string;
}

export function SettingsRows<Item>({ label, list, keyOf, row, empty, failure }: SettingsRowsProps<Item>) {
  if (!list.data) {
    if (!list.error) return <SkeletonRows rows={3} rowClassName="h-16" className="px-2" />;
    return <ErrorState size="compact" title={failure} onRetry={list.refetch} />;
  }
  if (list.data.length === 0) return <EmptyState size="compact" {...empty} />;
  return (
    <ul aria-label={label} className="divide-y">
      {list.data.map((item) => (
        <li key={keyOf(item)} className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
          {row(item)}
        </li>
      ))}
    </ul>
  );
}
