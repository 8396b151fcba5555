// The fields of records whose types a workspace defines: how stored values read, whatever others have written into them.

import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

export const asString = (value: unknown): string => (typeof value === 'string' ? value : '');
export const asNumber = (value: unknown): number => (typeof value === 'number' ? value : 0);
export const asBoolean = (value: unknown): boolean => value === true;
export const asStringArray = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];

export const captionOf = ({ key, label }: Pick<ColumnSpec, 'key' | 'label'>): string => label ?? key;

/** The choices of a column that are choices. */
export function optionsOf({ options }: Pick<ColumnSpec, 'options'>): { value: string; text: string }[] {
  const stored: readonly unknown[] = Array.isArray(options) ? options : [];
  return stored.flatMap((option) => {
    const { value, label } = Object(option);
    return typeof value === 'string' ? [{ value, text: typeof label === 'string' ? label : value }] : [];
  });
}

/** The list with the value, or without it when it was there. */
export function toggled(values: readonly string[], value: string): string[] {
  return values.includes(value) ? values.filter((other) => other !== value) : [...values, value];
}

/** The column that names a record, if one does: search finds the record by it. */
export function firstTextColumn(columns: readonly ColumnSpec[] = []): string | undefined {
  const texts = columns.filter(
    ({ type, deprecated, computed }) => type === 'text' && !deprecated && !computed,
  );
  return (texts.find(({ required }) => required) ?? texts[0])?.key;
}

/** Where blocks without columns hold what people read of them. */
const READ_KEYS = ['title', 'text', 'summary'];

/** What search is to read of a block once this field has this value; nothing when it stays as it is. */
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
