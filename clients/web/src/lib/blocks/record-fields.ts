// Reads the fields of records whose types a workspace defines. Stored values may have any type.

import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

export const asString = (value: unknown): string => (typeof value === 'string' ? value : '');
export const asNumber = (value: unknown): number => (typeof value === 'number' ? value : 0);
export const asBoolean = (value: unknown): boolean => value === true;
export const asStringArray = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];

export const captionOf = ({ key, label }: Pick<ColumnSpec, 'key' | 'label'>): string => label ?? key;

/** The valid options of a column. */
export function optionsOf({ options }: Pick<ColumnSpec, 'options'>): { value: string; text: string }[] {
  const stored: readonly unknown[] = Array.isArray(options) ? options : [];
  return stored.flatMap((option) => {
    const { value, label } = Object(option);
    return typeof value === 'string' ? [{ value, text: typeof label === 'string' ? label : value }] : [];
  });
}

/** Removes the value from the list, or adds it. */
export function toggled(values: readonly string[], value: string): string[] {
  return values.includes(value) ? values.filter((other) => other !== value) : [...values, value];
}

/** The column whose text is the name of a record, by which search finds it. */
export function firstTextColumn(columns: readonly ColumnSpec[] = []): string | undefined {
  const texts = columns.filter(
    ({ type, deprecated, computed }) => type === 'text' && !deprecated && !computed,
  );
  return (texts.find(({ required }) => required) ?? texts[0])?.key;
}

/** Fields that hold the visible text of blocks without columns. */
const READ_KEYS = ['title', 'text', 'summary'];

/** The new search text of a block after a change of this field; undefined if it stays the same. */
export function textAfterEdit(
  columns: readonly ColumnSpec[] | undefined,
  data: JsonObject,
  [key, value]: [key: string, value: unknown],
): string | undefined {
  if (!columns?.length) return READ_KEYS.includes(key) ? asString(value) : undefined;
  const title = firstTextColumn(columns);
  if (title === undefined) return undefined;
  return asString(title === key ? value : data[title]);
}
