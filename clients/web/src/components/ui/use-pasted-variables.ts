// Rows of variables into which people type or paste. A value of several lines has no place in its field, which would
// silently join them: it is refused.
import { type ClipboardEvent, useState } from 'react';
import {
  type Assignment,
  hasSeveralLines,
  pastedAssignments,
  type VariableRow,
  withPasted,
} from './pasted-variables.ts';

export interface PastedVariables<Row extends VariableRow> {
  /** The row whose value was refused. */
  refused: Row['id'] | undefined;
  change: (id: Row['id'], fields: Partial<Row>) => void;
  pasteKey: (event: ClipboardEvent, id: Row['id']) => void;
  pasteValue: (event: ClipboardEvent, id: Row['id']) => void;
}

export function usePastedVariables<Row extends VariableRow>(
  rows: readonly Row[],
  onChange: (rows: Row[]) => void,
  newRow: (fields: Assignment) => Row,
): PastedVariables<Row> {
  const [refused, setRefused] = useState<Row['id']>();
  return {
    refused,
    change(id, fields) {
      setRefused(undefined);
      onChange(rows.map((row) => (row.id === id ? { ...row, ...fields } : row)));
    },
    pasteKey(event, id) {
      const assignments = pastedAssignments(event.clipboardData.getData('text'));
      if (!assignments) return;
      event.preventDefault();
      onChange(withPasted(rows, id, assignments.map(newRow)));
    },
    pasteValue(event, id) {
      const isLong = hasSeveralLines(event.clipboardData.getData('text'));
      setRefused(isLong ? id : undefined);
      if (isLong) event.preventDefault();
    },
  };
}
