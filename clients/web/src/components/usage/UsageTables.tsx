// Token usage by user and by model, the largest first.
import { type ReactNode, useMemo } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { DataTable, type TableColumn } from '@/components/ui/DataTable.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type {
  ModelUsageRecord,
  TokenSummaryRecord,
  UserUsageRecord,
} from '@/lib/usage/token-usage-client.ts';
import { formatNumber, formatTokenCount } from '@/lib/usage/usage-texts.ts';

/**
 * Shows token records as a table with a name column and three columns of counts. The two exported
 * tables only supply titles, keys and the content of the first column; `UsageTable` sorts, builds
 * the columns and handles the empty case. It never changes the caller's array, as the sorting
 * makes a copy.
 */
export interface UsageTableProps<Row> {
  data: readonly Row[];
  t: Translator;
}

export function UsageByUserTable({ data, t }: UsageTableProps<UserUsageRecord>) {
  return (
    <UsageTable
      title={t('settings.usagePage.byUserTitle')}
      name={t('settings.usagePage.columnUser')}
      data={data}
      t={t}
      size="tall"
      keyOf={({ user_id }) => user_id}
      cell={({ username, email }) => (
        <>
          <span className="block truncate" title={username}>
            {username}
          </span>
          <span className="block truncate text-muted-foreground text-xs" title={email}>
            {email}
          </span>
        </>
      )}
    />
  );
}

/**
 * A blank model name is shown as unknown, but the key remains the name as it was received.
 */
export function UsageByModelTable({ data, t }: UsageTableProps<ModelUsageRecord>) {
  return (
    <UsageTable
      title={t('settings.usagePage.byModelTitle')}
      name={t('settings.usagePage.columnModel')}
      data={data}
      t={t}
      keyOf={({ model }) => model}
      cell={({ model }) => model.trim() || t('settings.usagePage.unknown')}
    />
  );
}

/** In pixels, for the height of a table that is not laid out yet. */
const HEAD_HEIGHT = 80;
/**
 * `tall` is for rows with two lines, such as a user's name and email. These are estimates for the
 * space kept free, not heights that are enforced, so adapt them if the look of the rows changes.
 */
const ROW_HEIGHTS = { default: 40, tall: 52 };

interface NamedTableProps<Row> extends UsageTableProps<Row> {
  title: string;
  /** Of the first column. */
  name: string;
  keyOf: (row: Row) => string | number;
  cell: (row: Row) => ReactNode;
  size?: 'default' | 'tall';
}

/**
 * The row type has to include the token counts, because both the sorting and the count columns
 * read them.
 */
function UsageTable<Row extends TokenSummaryRecord>({
  title,
  name,
  data,
  keyOf,
  cell,
  size = 'default',
  t,
}: NamedTableProps<Row>) {
  // Rows with equal totals keep the order of the service.
  const rows = useMemo(() => data.toSorted((a, b) => b.total_tokens - a.total_tokens), [data]);
  // Builds a column for one count. The field name is also the column's id, so a field can be used
  // only once in a table.
  const count = (
    field: keyof TokenSummaryRecord,
    labelKey: string,
    className?: string,
  ): TableColumn<Row> => ({
    id: field,
    header: t(`settings.usagePage.${labelKey}`),
    numeric: true,
    className,
    // The cell shows the short form of the count, and the exact number appears on hovering.
    cell: (row) => <span title={formatNumber(row[field])}>{formatTokenCount(row[field])}</span>,
  });
  // This return has to stay below `useMemo`, since hooks must run in every render.
  if (rows.length === 0) {
    return (
      <Card title={title}>
        <EmptyState size="compact" title={t('settings.usagePage.noData')} className="text-muted-foreground" />
      </Card>
    );
  }
  // Laid out only when it comes into view: there may be hundreds of users.
  const height = HEAD_HEIGHT + rows.length * ROW_HEIGHTS[size];
  // Until the table is drawn, the browser reserves the estimated height, which keeps the scroll
  // bar steady: 10 default rows give 80 + 400 = 480 pixels, 10 tall ones 600. With `auto`, it uses
  // the real height once it has drawn the table.
  return (
    <div className="min-w-0 [content-visibility:auto]" style={{ containIntrinsicHeight: `auto ${height}px` }}>
      <Card flush title={title}>
        <DataTable
          label={title}
          className="rounded-none border-0"
          size={size}
          items={rows}
          keyOf={keyOf}
          empty={null}
          columns={[
            { id: 'name', header: name, grows: true, cell },
            count('input_tokens', 'inputTokens'),
            count('output_tokens', 'outputTokens'),
            count('total_tokens', 'totalTokens', 'font-semibold'),
          ]}
        />
      </Card>
    </div>
  );
}
