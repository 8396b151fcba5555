/** Pairs from two lists, in the same order in both, that have the most in common together; none with nothing in common. */
export function bestPairs<Item, Other>(
  items: readonly Item[],
  others: readonly Other[],
  inCommon: (item: Item, other: Other) => number,
): [Item, Other][] {
  const width = others.length + 1;
  const best = new Int32Array((items.length + 1) * width);
  for (let row = items.length - 1; row >= 0; row--) {
    for (let column = others.length - 1; column >= 0; column--) {
      const here = row * width + column;
      const common = inCommon(items[row]!, others[column]!);
      const both = common > 0 ? best[here + width + 1]! + common : 0;
      best[here] = Math.max(best[here + width]!, best[here + 1]!, both);
    }
  }
  const pairs: [Item, Other][] = [];
  let [row, column] = [0, 0];
  while (row < items.length && column < others.length) {
    const here = row * width + column;
    const common = inCommon(items[row]!, others[column]!);
    if (common > 0 && best[here] === best[here + width + 1]! + common)
      pairs.push([items[row++]!, others[column++]!]);
    else if (best[here] === best[here + width]) row++;
    else column++;
  }
  return pairs;
}
