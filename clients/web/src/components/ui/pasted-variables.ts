// Variables that are pasted into an editor of variables.

export interface Assignment {
  key: string;
  value: string;
}

export interface VariableRow extends Assignment {
  /** Stable while the row is edited. */
  id: string | number;
}

const ASSIGNMENT = /^\s*(?:export\s+|set\s+)?([A-Za-z_]\w*)\s*=(.*)$/;

/** Reads lines such as `KEY=value` or `export KEY=value`; undefined when the text is anything else. */
export function pastedAssignments(text: string): Assignment[] | undefined {
  const lines = text.split(/\r\n?|\n/).filter((line) => line.trim() !== '' && !line.trim().startsWith('#'));
  const matches = lines.map((line) => ASSIGNMENT.exec(line));
  if (lines.length === 0 || matches.includes(null)) return undefined;
  return matches.map((match) => ({
    key: match?.[1] ?? '',
    value: unquoted(match?.[2] ?? ''),
  }));
}

function unquoted(text: string): string {
  const value = text.trim();
  const quoted = /^(["'])(.*)\1;?$/.exec(value);
  return quoted ? (quoted[2] ?? '') : value;
}

/** Such a value can't be kept in a single-line field. */
export function hasSeveralLines(text: string): boolean {
  return /[\r\n]/.test(text.trim());
}

/** The first variable goes into the row that was pasted into; the others are added as rows below it. */
export function withPasted<Row extends VariableRow>(
  rows: readonly Row[],
  id: Row['id'],
  [first, ...others]: readonly Row[],
): Row[] {
  return rows.flatMap((row) =>
    row.id === id && first ? [{ ...row, key: first.key, value: first.value }, ...others] : [row],
  );
}
