// The columns of a table view.

import type { BlockTypeSpec, ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { captionOf } from './record-fields.ts';
import type { ViewBlockData } from './view-query.ts';

export interface TableColumn {
  key: string;
  label: string;
  /** Determines the editor for the values; without it they are edited as text. */
  spec?: ColumnSpec | undefined;
}

const WITHOUT_TYPE = [{ key: 'title' }, { key: 'status' }];

/** The columns of the view; otherwise those of its record type; otherwise title and status. */
export function resolveColumns(
  own: ViewBlockData['columns'],
  type: BlockTypeSpec | undefined,
): TableColumn[] {
  const typed = type?.columns ?? [];
  const current = typed.filter(({ deprecated }) => !deprecated);
  const shown = [own ?? [], current, WITHOUT_TYPE].find((columns) => columns.length > 0)!;
  const unique = shown.filter(({ key }, index) => shown.findIndex((other) => other.key === key) === index);
  return unique.map((column) => {
    const spec = typed.find(({ key }) => key === column.key);
    const label = 'label' in column && typeof column.label === 'string' ? column.label : undefined;
    return { key: column.key, label: label ?? captionOf(spec ?? column), spec };
  });
}
