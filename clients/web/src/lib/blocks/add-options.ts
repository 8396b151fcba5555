// The options of the menu that adds a block to the end of a page.

import type { BlockTypeSpec, ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import type { BlockDispatcher } from './block-dispatcher.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { BLOCK_KINDS, type BlockKind } from './new-blocks.ts';
import { CHART_SUB_TYPES, chartHint, chartInitialData, chartLabel } from './new-charts.ts';
import type { SlashOption } from './slash-options.ts';
import type { BlockTypeSpecs } from './use-record-types.ts';

const VIEWS = [
  ['kanban', 'Kanban view', 'Group tasks by status'],
  ['table', 'Table view', 'Spreadsheet over tasks'],
  ['timeline', 'Timeline view', 'Gantt by start/end dates'],
  ['tree', 'Tree view', 'Nested outline'],
  ['gallery', 'Gallery view', 'Card grid'],
] as const;

/**
 * Each view becomes a block of type `view` over tasks. The kanban entry, for example, gets the id
 * `view-kanban`, the title "Kanban view of tasks" and, unlike the other layouts, a `group_by`
 * field.
 */
function viewKinds(): BlockKind[] {
  return VIEWS.map(([layout, label, hint]) => {
    const data: JsonObject = { source_type: 'task', layout, title: `${label} of tasks` };
    if (layout === 'kanban') data.group_by = 'status';
    return { id: `view-${layout}`, label, hint, type: 'view', data, text: null };
  });
}

function chartKinds(): BlockKind[] {
  return CHART_SUB_TYPES.map((chart) => ({
    id: `chart-${chart}`,
    label: chartLabel(chart),
    hint: chartHint(chart),
    type: 'chart',
    data: chartInitialData(chart),
    text: null,
  }));
}

/**
 * A type without a label is listed under its own name, and one without a description gets the hint
 * "New" plus that name. The text starts as an empty string, where views and charts have null.
 */
function recordKind(spec: BlockTypeSpec): BlockKind {
  const { type, label = type, description = `New ${type}` } = spec;
  return { id: `indicator-${type}`, label, hint: description, type, data: seedIndicatorData(spec), text: '' };
}

export function buildAddOptions({
  dispatch,
  rootBlockID,
  dynamicSpecs,
}: {
  dispatch: BlockDispatcher;
  /** The page to which blocks are added. */
  rootBlockID: string;
  dynamicSpecs: BlockTypeSpecs;
}): SlashOption[] {
  const records = [...dynamicSpecs.values()].map(recordKind);
  return [...BLOCK_KINDS, ...viewKinds(), ...chartKinds(), ...records].map(
    ({ id, label, hint, type, data, text }) => ({
      id,
      label,
      hint,
      async onSelect() {
        const newId = crypto.randomUUID();
        // Not awaited yet: the dispatcher shows the block before its promise settles, and the id
        // chosen above lets the focus be requested without the reply.
        const added = dispatch.insertChild(rootBlockID, type, data, { text, id: newId });
        // The new block takes the focus, so that the user can type at once. On the button, a space would open the menu
        // again.
        useBlockstoreStore.getState().actions.requestFocus(newId);
        if (type !== 'column_list') {
          await added;
          return;
        }
        // The columns go into the list one after the other, so they are sent only once the list
        // has been accepted or stored. If it is refused, the error ends the function and no column
        // is added.
        const list = await added;
        await dispatch.insertChild(list, 'column', {}, { text: null });
        await dispatch.insertChild(list, 'column', {}, { text: null });
      },
    }),
  );
}

/**
 * The initial data of a record: defaults, and empty values for required columns. Computed and deprecated columns store
 * nothing.
 */
export function seedIndicatorData({ columns = [] }: BlockTypeSpec): JsonObject {
  const data: JsonObject = {};
  for (const column of columns) {
    if (column.deprecated || column.computed) continue;
    // A default wins even if it is null, 0 or false, as only undefined counts as absent. An
    // optional column without a default gets no key at all.
    const value =
      column.default !== undefined ? column.default : column.required ? seedOf(column) : undefined;
    if (value !== undefined) data[column.key] = value;
  }
  return data;
}

function seedOf({ type, options }: ColumnSpec): unknown {
  switch (type) {
    case 'text':
    case 'url':
    case 'block_ref':
      return '';
    case 'number':
    case 'user':
      return 0;
    case 'boolean':
      return false;
    case 'select':
      // The first option is preselected; a column without options gets an empty string.
      return options?.[0]?.value ?? '';
    case 'multi_select':
      return [];
    case 'date':
      // The first ten characters of the ISO string are the day in UTC, such as 2024-05-01.
      return new Date().toISOString().slice(0, 10);
    // For other column types the caller leaves the key out, even though the column is required.
    default:
      return undefined;
  }
}
