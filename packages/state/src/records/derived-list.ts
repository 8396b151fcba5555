// What a screen reads when a cache keeps its records in another form: converted once a record, not once a read.

/** The conversion, remembered for as long as the record lives. Records never change in place. */
export function oncePerRecord<Item extends object, View>(
  convert: (item: Item) => View,
): (item: Item) => View {
  const known = new WeakMap<Item, { view: View }>();
  return (item) => {
    let entry = known.get(item);
    if (!entry) {
      entry = { view: convert(item) };
      known.set(item, entry);
    }
    return entry.view;
  };
}

/** The converted list: the same array for the same list. */
export function derivedList<Item extends object, View>(
  convert: (item: Item) => View,
): (items: readonly Item[]) => readonly View[] {
  const convertOnce = oncePerRecord(convert);
  let source: readonly Item[] | undefined;
  let views: readonly View[] = [];
  return (items) => {
    if (items !== source) {
      const [before, known] = [source, views];
      source = items;
      // Mostly something came to the end of a long list.
      views = items.map((item, index) => (item === before?.[index] ? known[index]! : convertOnce(item)));
    }
    return views;
  };
}
