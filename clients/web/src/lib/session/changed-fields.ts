/**
 * What an edit sends: the fields that the person changed since it began, what was emptied or taken away included (these
 * are there without a value). Everything else of the record stays as it is by now, whoever changed it.
 */
export function changedFields<Fields extends object>(opened: Fields, edited: Fields): Partial<Fields> {
  const names = Object.keys({ ...opened, ...edited }) as (keyof Fields)[];
  const isChanged = (name: keyof Fields) => JSON.stringify(opened[name]) !== JSON.stringify(edited[name]);
  return Object.fromEntries(names.filter(isChanged).map((name) => [name, edited[name]])) as Partial<Fields>;
}

/** The same for named values that are sent as a whole: as they are by now, with what the person changed since. */
export function withChangedValues<Value>(
  latest: Readonly<Record<string, Value>>,
  opened: Readonly<Record<string, Value>>,
  edited: Readonly<Record<string, Value>>,
): Record<string, Value> {
  const changed: Partial<Record<string, Value>> = changedFields(opened, edited);
  const all = Object.entries({ ...latest, ...changed });
  return Object.fromEntries(all.filter((entry): entry is [string, Value] => entry[1] !== undefined));
}

/** The same for a list of names, in the order that the person gave them. */
export function withChangedNames(
  latest: readonly string[],
  opened: readonly string[],
  edited: readonly string[],
): string[] {
  const kept = edited.filter((name) => latest.includes(name) || !opened.includes(name));
  return [...kept, ...latest.filter((name) => !opened.includes(name) && !kept.includes(name))];
}
