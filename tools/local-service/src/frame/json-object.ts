// JSON that clients send as text inside their messages.

/** The object that the text holds, an empty one for an empty text; undefined for anything else. */
export function readJsonObject(text: string): Record<string, unknown> | undefined {
  if (!text.trim()) return {};
  try {
    const value = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
