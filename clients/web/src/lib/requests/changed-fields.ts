/**
 * The fields that the user has changed in an edit, including emptied and removed ones (which are present without a value).
 * Only these are sent, so that colleagues' changes to other fields are kept.
 */
export function changedFields<Fields extends object>(opened: Fields, edited: Fields): Partial<Fields> {
  const names = Object.keys({ ...opened, ...edited }) as (keyof Fields)[];
  const isChanged = (name: keyof Fields) => JSON.stringify(opened[name]) !== JSON.stringify(edited[name]);
  return Object.fromEntries(names.filter(isChanged).map((name) => [name, edited[name]])) as Partial<Fields>;
}

/** For values that are sent as a whole: applies the user's changes to the latest values. */
export function withChangedValues<Value>(
  latest: Readonly<Record<string, Value>>,
  opened: Readonly<Record<string, Value>>,
  edited: Readonly<Record<string, Value>>,
): Record<string, Value> {
  const changed: Partial<Record<string, Value>> = changedFields(opened, edited);
  const all = Object.entries({ ...latest, ...changed });
  return Object.fromEntries(all.filter((entry): entry is [string, Value] => entry[1] !== undefined));
}

/** The same for a list of names, in the user's order. */
export function withChangedNames(
  latest: readonly string[],
  opened: readonly string[],
  edited: readonly string[],
): string[] {
  const kept = edited.filter((name) => latest.includes(name) || !opened.includes(name));
  return [...kept, ...latest.filter((name) => !opened.includes(name) && !kept.includes(name))];
}
