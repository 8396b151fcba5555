// A document as the editor stores it: a list of parts, each with what is nested in it.

/** A paragraph, heading, table and so on. What agents write may lack any field. */
export type DocumentPart = Readonly<Record<string, unknown>>;

export type Parts = readonly DocumentPart[];

export const partsBelow = ({ children }: DocumentPart): Parts =>
  Array.isArray(children) ? (children as Parts).filter(isFields) : [];

export type Fields = Readonly<Record<string, unknown>>;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
