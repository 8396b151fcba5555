// A table of records, with actions at the end of each row. It keeps its shape while it loads, when it is empty and after a
// failure. Loaded rows stay while they are fetched again.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';
import { ErrorState, type ErrorStateProps } from './ErrorState.tsx';
import { Skeleton } from './Skeleton.tsx';

export interface TableColumn<Item> {
  /** Names the column within the table. */
  id: string;
  header: ReactNode;
  cell: (item: Item) => ReactNode;
  /** Right-aligned, with digits of equal width. */
  numeric?: boolean;
  /** Takes the remaining width, and truncates longer texts. */
  grows?: boolean;
  className?: string;
}

export interface DataTableProps<Item> {
  /** Names the table. */
  label: string;
  columns: readonly TableColumn<Item>[];
  /** Undefined until loaded. */
  items: readonly Item[] | undefined;
  keyOf: (item: Item) => string | number;
  /** Small buttons or a menu at the end of a row. */
  actions?: (item: Item) => ReactNode;
  /** Names the column of the actions. */
  actionsLabel?: string;
  /** Shown in place of rows when there are none: an `EmptyState`, or a line of text. */
  empty: ReactNode;
  /** What could not be loaded. Rows that are there stay. */
  error?: Pick<ErrorStateProps, 'what' | 'title' | 'description' | 'onRetry' | 'retryLabel'>;
  retrying?: boolean;
  /** The number of rows that probably come. */
  loadingRows?: number;
  /** "tall" for two lines in each row, such as a name and an address. */
  size?: 'default' | 'tall';
  className?: string;
}

const cellLook = 'px-3 first:pl-4 last:pr-4';
const rowHeights = { default: 'h-10', tall: 'h-13' };

export function DataTable<Item>(props: DataTableProps<Item>) {
  const {
    label,
    columns,
    items,
    keyOf,
    actions,
    actionsLabel = 'Actions',
    size = 'default',
    className,
  } = props;
  // Computed once for each column, since there may be hundreds of rows.
  const cellLooks = columns.map((column) => cn(cellLook, columnLook(column), column.className));
  const rowLook = cn('bg-background hover:bg-muted', rowHeights[size]);
  return (
    <div className={cn('pinned-column-scroll overflow-x-auto rounded-md border', className)}>
      <table aria-label={label} aria-busy={!items && !props.error} className="w-full border-collapse text-sm">
        <thead>
          <tr className="h-8 border-b text-left text-muted-foreground text-xs">
            {columns.map((column) => (
              <th key={column.id} scope="col" className={cn(cellLook, 'font-medium', columnLook(column))}>
                {column.header}
              </th>
            ))}
            {actions && (
              <th scope="col" className={cn(cellLook, 'pinned-column w-px bg-background')}>
                <span className="sr-only">{actionsLabel}</span>
              </th>
            )}
          </tr>
        </thead>
        <tbody className="[&>tr+tr]:border-t">
          {items?.map((item) => (
            <tr key={keyOf(item)} className={rowLook}>
              {columns.map((column, index) => (
                <td key={column.id} className={cellLooks[index]}>
                  {column.cell(item)}
                </td>
              ))}
              {actions && (
                // Stays in view when the columns are wider than the table.
                <td className={cn(cellLook, 'pinned-column w-px whitespace-nowrap bg-inherit')}>
                  <div className="flex items-center justify-end gap-1">{actions(item)}</div>
                </td>
              )}
            </tr>
          ))}
          <NoRows {...props} />
        </tbody>
      </table>
    </div>
  );
}

function columnLook({ numeric, grows }: TableColumn<never>): string {
  return cn(
    numeric ? 'text-right tabular-nums' : 'text-left',
    grows ? 'w-full min-w-32 max-w-0 truncate' : 'whitespace-nowrap',
  );
}

/** Shown instead of rows: a skeleton, the empty state or the failure. */
function NoRows<Item>({
  columns,
  items,
  actions,
  empty,
  error,
  retrying,
  loadingRows = 4,
  size = 'default',
}: DataTableProps<Item>) {
  if (items?.length) return null;
  const width = columns.length + (actions ? 1 : 0);
  if (error) {
    return (
      <tr>
        <td colSpan={width}>
          <ErrorState size="compact" {...error} retrying={retrying} />
        </td>
      </tr>
    );
  }
  if (items) {
    return (
      <tr>
        <td colSpan={width} className="py-2 text-center text-muted-foreground">
          {empty}
        </td>
      </tr>
    );
  }
  return Array.from({ length: loadingRows }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows are alike and never move
    <tr key={row} className={rowHeights[size]}>
      {columns.map((column) => (
        <td key={column.id} className={cellLook}>
          <Skeleton
            className={cn('h-3', column.numeric ? 'ml-auto w-12' : column.grows ? 'w-3/5' : 'w-20')}
          />
        </td>
      ))}
      {actions && <td />}
    </tr>
  ));
}
