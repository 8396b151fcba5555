/** The places of the longest series of rising numbers in a list. */
export function longestRising(numbers: readonly number[]): number[] {
  /** The place of the lowest number with which a series of each length ends. */
  const ends: number[] = [];
  const before: number[] = [];
  numbers.forEach((number, place) => {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (numbers[ends[middle]!]! < number) low = middle + 1;
      else high = middle;
    }
    before[place] = ends[low - 1] ?? -1;
    ends[low] = place;
  });
  const series: number[] = [];
  for (let place = ends.at(-1) ?? -1; place >= 0; place = before[place]!) series.push(place);
  return series.reverse();
}
