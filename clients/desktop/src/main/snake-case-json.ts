// Turns the JSON form of the service's replies (camelCase keys, 64-bit integers as text) into the older form that some
// callers still expect: snake_case keys, and ids and counts as numbers.

const INT64_KEYS: ReadonlySet<string> = new Set([
  'id',
  'organization_id',
  'repository_id',
  'ticket_id',
  'created_by_user_id',
  'member_count',
  'agent_count',
  'message_count',
  'sender_user_id',
  'channel_id',
  'reply_to',
]);

export function snakeCaseDeep(value: unknown): unknown {
  return mapObjects(value, (key, member) => [
    key.replace(/[A-Z]/g, (capital) => `_${capital}`).toLowerCase(),
    snakeCaseDeep(member),
  ]);
}

/** Expects snake_case keys. */
export function coerceInt64(value: unknown): unknown {
  return mapObjects(value, (key, member) => [
    key,
    INT64_KEYS.has(key) && typeof member === 'string' && /^-?\d+$/.test(member)
      ? Number(member)
      : coerceInt64(member),
  ]);
}

/** Rebuilds every object inside a value, entry by entry; a nested value is the callback's to convert. */
function mapObjects(value: unknown, convert: (key: string, member: unknown) => [string, unknown]): unknown {
  if (Array.isArray(value)) return value.map((element) => mapObjects(element, convert));
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => convert(key, member)));
}
