// JSON texts inside messages and records. Text that came over the wire may be broken; it never throws here.

export type JsonObject = Record<string, unknown>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value that the text holds; nothing when it is empty or broken. */
export function parseJson(text: string | undefined | null): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The object that the text holds; nothing when it is empty, broken or holds anything else. */
export function parseJsonObject(text: string | undefined | null): JsonObject | undefined {
  const value = parseJson(text);
  return isJsonObject(value) ? value : undefined;
}

/** The list that the text holds; an empty one when it holds anything else. */
export function parseJsonList(text: string | undefined | null): unknown[] {
  const value = parseJson(text);
  return Array.isArray(value) ? value : [];
}
