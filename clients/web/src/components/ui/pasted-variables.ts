// What people paste into the editors of variables. A field of one line would silently join several.

export interface Assignment {
  key: string;
  value: string;
}

const ASSIGNMENT = /^\s*(?:export\s+|set\s+)?([A-Za-z_]\w*)\s*=(.*)$/;

/** Lines such as `KEY=value`, as people copy them from a file or a shell; undefined when the text is anything else. */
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

/** Has no place in the field of a value. */
export function hasSeveralLines(text: string): boolean {
  return /[\r\n]/.test(text.trim());
}
