/**
 * What an edit sends: the fields that the person changed since the form was opened, what was emptied included. Everything
 * else of the record stays as it is by now, whoever changed it.
 */
export function changedFields<Fields extends object>(opened: Fields, edited: Fields): Partial<Fields> {
  const before = new Map<string, unknown>(Object.entries(opened));
  const changed = Object.entries(edited).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before.get(name)),
  );
  return Object.fromEntries(changed) as Partial<Fields>;
}
