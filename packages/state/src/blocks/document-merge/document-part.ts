// A document as the editor stores it: a list of parts, each with what is nested in it.

import { isJsonObject } from '../../messages/json-text.ts';

/** A paragraph, heading, table and so on. What agents write may lack any field. */
export type DocumentPart = Readonly<Record<string, unknown>>;

export type Parts = readonly DocumentPart[];

export const partsBelow = ({ children }: DocumentPart): Parts =>
  Array.isArray(children) ? (children as Parts).filter(isJsonObject) : [];

export type Fields = Readonly<Record<string, unknown>>;
