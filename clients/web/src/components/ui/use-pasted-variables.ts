// Edits rows of variables, typed or pasted. Values with several lines are refused, since their field would silently join the
// lines.
import { type ClipboardEvent, useRef, useState } from 'react';
import {
  type Assignment,
  hasSeveralLines,
  pastedAssignments,
  type VariableRow,
  withPasted,
} from './pasted-variables.ts';

export interface VariableEdits<Row extends VariableRow> {
  change: (id: Row['id'], fields: Partial<Row>) => void;
  remove: (id: Row['id']) => void;
  pasteKey: (event: ClipboardEvent, id: Row['id']) => void;
  pasteValue: (event: ClipboardEvent, id: Row['id']) => void;
}

export interface PastedVariables<Row extends VariableRow> {
  /** The row whose value was refused. */
  refused: Row['id'] | undefined;
  /** A stable object, so that memoized rows aren't rendered again when another row changes. */
  edits: VariableEdits<Row>;
}

export function usePastedVariables<Row extends VariableRow>(
  rows: readonly Row[],
  onChange: (rows: Row[]) => void,
  newRow: (fields: Assignment) => Row,
): PastedVariables<Row> {
  const [refused, setRefused] = useState<Row['id']>();
  const latest = useRef({ rows, onChange });
  latest.current = { rows, onChange };
  const [edits] = useState((): VariableEdits<Row> => {
    const edit = (edited: (rows: readonly Row[]) => Row[]) =>
      latest.current.onChange(edited(latest.current.rows));
    return {
      change(id, fields) {
        setRefused(undefined);
        edit((all) => all.map((row) => (row.id === id ? { ...row, ...fields } : row)));
      },
      remove: (id) => edit((all) => all.filter((row) => row.id !== id)),
      pasteKey(event, id) {
        const assignments = pastedAssignments(event.clipboardData.getData('text'));
        if (!assignments) return;
        event.preventDefault();
        edit((all) => withPasted(all, id, assignments.map(newRow)));
      },
      pasteValue(event, id) {
        const isLong = hasSeveralLines(event.clipboardData.getData('text'));
        setRefused(isLong ? id : undefined);
        if (isLong) event.preventDefault();
      },
    };
  });
  return { refused, edits };
}
