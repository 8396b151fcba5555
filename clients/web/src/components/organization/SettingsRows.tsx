// A list in a settings card, with its loading, empty and failed states.
import { type Key, type ReactNode, useRef } from 'react';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import type { AsyncData } from '@/components/ui/use-async-data.ts';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';

interface RowsProps<Item> {
  label: string;
  keyOf: (item: Item) => Key;
  row: (item: Item) => ReactNode;
}

export interface SettingsRowsProps<Item> extends RowsProps<Item> {
  /** Loaded rows stay while they are fetched again, and when that fails. */
  list: AsyncData<readonly Item[]>;
  empty: { icon: ReactNode; title: string };
  /** Shown when nothing could be loaded. */
  failure: { title: string; description: string };
}

export function SettingsRows<Item>({ list, empty, failure, ...rows }: SettingsRowsProps<Item>) {
  if (!list.data) {
    if (!list.error) return <SkeletonRows rows={3} rowClassName="h-16" className="px-2" />;
    return <ErrorState size="compact" {...failure} onRetry={list.refetch} />;
  }
  if (list.data.length === 0) return <EmptyState size="compact" {...empty} />;
  return <RowList {...rows} items={list.data} />;
}

/** When a row is removed by its own button, the row that takes its place gets the focus. */
export function RowList<Item>({ label, items, keyOf, row }: RowsProps<Item> & { items: readonly Item[] }) {
  const list = useRef<HTMLUListElement>(null);
  const lastUsed = useRef(0);
  useKeptFocus(list, () => {
    const rows = [...(list.current?.children ?? [])] as HTMLElement[];
    return rows[lastUsed.current] ?? rows.at(-1);
  });
  return (
    <GradualList
      ref={list}
      aria-label={label}
      items={items}
      row={(item, index) => (
        <li
          key={keyOf(item)}
          tabIndex={-1}
          onFocus={() => {
            lastUsed.current = index;
          }}
          className="focus-ring-inset flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3"
        >
          {row(item)}
        </li>
      )}
    />
  );
}
