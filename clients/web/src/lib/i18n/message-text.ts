// Looks up texts in the catalogs, and inserts values into them.

/** Groups and texts, nested to any depth. Other members are ignored. */
export interface MessageTree {
  [member: string]: unknown;
}

export type MessageValues = Record<string, unknown>;

function isGroup(value: unknown): value is MessageTree {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value at a dotted path, of whatever type. */
export function getNestedRaw(tree: unknown, path: string): unknown {
  let value = tree;
  for (const segment of path.split('.')) {
    if (typeof value !== 'object' || value === null || !Object.hasOwn(value, segment)) return undefined;
    value = (value as MessageTree)[segment];
  }
  return value;
}

export function getNestedString(tree: unknown, path: string): string | undefined {
  const value = getNestedRaw(tree, path);
  return typeof value === 'string' ? value : undefined;
}

/** A plural block "{count, plural, one {# loop} other {# loops}}", or a placeholder "{name}". */
const MARKERS =
  /\{(?<count>\w+),\s*plural,\s*(?:one\s*\{(?<one>[^}]*)\}\s*)?other\s*\{(?<other>[^}]*)\}\s*\}|\{(?<name>\w+)\}/g;

interface MarkerGroups {
  count?: string;
  one?: string;
  other?: string;
  name?: string;
}

/**
 * Inserts values into a text, in one pass: values that look like a marker aren't replaced in turn. Without `values` the text
 * is returned unchanged; without a single value its placeholder stays.
 */
export function interpolateMessage(template: string, values?: MessageValues): string {
  if (!values) return template;
  const given = (name = '') => (Object.hasOwn(values, name) ? values[name] : undefined);
  return template.replace(MARKERS, (marker, ...rest) => {
    const { count, one, other = '', name } = rest.at(-1) as MarkerGroups;
    if (name !== undefined) return String(given(name) ?? marker);
    const amount = Number(given(count) ?? 0);
    return (amount === 1 && one ? one : other).replaceAll('#', () => String(amount));
  });
}

/** Merges `override` into a copy of `base`, group by group. */
export function deepMergeMessages(base: MessageTree, override: MessageTree): MessageTree {
  const merged: MessageTree = { ...base };
  for (const [member, value] of Object.entries(override)) {
    const below = Object.hasOwn(base, member) ? base[member] : undefined;
    merged[member] = isGroup(below) && isGroup(value) ? deepMergeMessages(below, value) : value;
  }
  return merged;
}
