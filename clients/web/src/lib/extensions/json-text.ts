// Argument lists, headers and variables are sent as JSON text inside of messages. Other programs may have written anything
// there, so reading never throws.

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const isText = (value: unknown): value is string => typeof value === 'string';

/** Undefined for anything but a list. */
export function parseJsonArrayOfStrings(text: string): string[] | null {
  const value = parse(text);
  return Array.isArray(value) ? value.filter(isText) : null;
}

export const parseArgsArray = parseJsonArrayOfStrings;

/** Undefined for anything but an object. */
export function parseHeaders(text: string): Record<string, string> | null {
  const value = parse(text);
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return null;
  return Object.fromEntries(
    Object.entries(value).filter((entry): entry is [string, string] => isText(entry[1])),
  );
}

export function parseEnvVars(text: string): Record<string, string> {
  return parseHeaders(text) ?? {};
}

/** Undefined stays undefined and changes nothing; an empty list or map clears the stored one. */
function serialize(value: unknown): string | undefined {
  return value === undefined || value === null ? undefined : JSON.stringify(value);
}

export const serializeArgs: (args: readonly string[] | null | undefined) => string | undefined = serialize;
export const serializeJsonObject: (
  map: Readonly<Record<string, string>> | null | undefined,
) => string | undefined = serialize;
