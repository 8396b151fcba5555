// Ids and counts: 64-bit integers in messages, plain numbers in records. Absence is kept.

export function optionalNumber(value: bigint | number | undefined | null): number | undefined {
  return value === undefined || value === null ? undefined : Number(value);
}

export function optionalInt64(value: bigint | number | undefined | null): bigint | undefined {
  return value === undefined || value === null ? undefined : BigInt(value);
}

/** Most text fields of messages are empty when absent; in records they are undefined. */
export function nonEmpty(text: string | undefined): string | undefined {
  return text === '' ? undefined : text;
}
