// Merges the fields of one element that two users have changed: its colour, its kind, how a word is marked.

import { isJsonObject } from '../../messages/json-text.ts';
import { sameRecord } from '../../records/same-record.ts';
import type { Fields } from './document-part.ts';

/** The editor fills these in where nothing was chosen. */
const FILLED_IN = new Set<unknown>([undefined, null, 'default', 'left', false]);

/** Whether two values mean the same: the editor fills in defaults that an agent has left out. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (one === other || (FILLED_IN.has(one) && FILLED_IN.has(other))) return true;
  if (isJsonObject(one ?? {}) && isJsonObject(other ?? {})) {
    const [left, right] = [(one ?? {}) as Fields, (other ?? {}) as Fields];
    return Object.keys({ ...left, ...right }).every((key) => isSameValue(left[key], right[key]));
  }
  return sameRecord(one, other);
}

/** Picks one of two values regardless of their order, so that both windows decide alike, also when they merge again. */
export function chosenOf<Value>(one: Value, other: Value): Value {
  return (JSON.stringify(one) ?? '') > (JSON.stringify(other) ?? '') ? one : other;
}

export function mergeValues(base: unknown, one: unknown, other: unknown): unknown {
  if (isJsonObject(one) && isJsonObject(other))
    return mergeFields(isJsonObject(base) ? base : {}, one, other);
  if (isSameValue(one, other)) return one ?? other;
  if (isSameValue(base, one)) return other;
  if (isSameValue(base, other)) return one;
  return chosenOf(one, other);
}

/** Each field with the value of the user who changed it. */
export function mergeFields(base: Fields, one: Fields, other: Fields): Fields {
  const merged = Object.keys({ ...one, ...other }).map((key) => [
    key,
    mergeValues(base[key], one[key], other[key]),
  ]);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

/** The fields of one thing in the base and in two versions. Where a version lacks it, the other decides. */
export function mergeVersions([base, one, other]: readonly (Fields | undefined)[]): Fields {
  const [own, theirs] = [one ?? base ?? other ?? {}, other ?? base ?? one ?? {}];
  return sameRecord(own, theirs) ? own : mergeFields(base ?? {}, own, theirs);
}
