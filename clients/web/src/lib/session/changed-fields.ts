/**
 * What an edit sends: the fields that the person changed since it began, what was emptied or taken away included (these
 * are there without a value). Everything else of the record stays as it is by now, whoever changed it.
 */
export function changedFields<Fields extends object>(opened: Fields, edited: Fields): Partial<Fields> {
  const names = Object.keys({ ...opened, ...edited }) as (keyof Fields)[];
  const isChanged = (name: keyof Fields) => JSON.stringify(opened[name]) !== JSON.stringify(edited[name]);
  return Object.fromEntries(names.filter(isChanged).map((name) => [name, edited[name]])) as Partial<Fields>;
}
