// The columns of a table view.

import type { BlockTypeSpec, ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { captionOf } from './record-fields.ts';
import type { ViewBlockData } from './view-query.ts';

export interface TableColumn {
  key: string;
  label: string;
  /** How its values are edited; without one they are texts. */
  spec?: ColumnSpec | undefined;
}

const WITHOUT_TYPE = [{ key: 'title' }, { key: 'status' }];

/** The view's own columns, else those of its record type, else what most blocks have. */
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
