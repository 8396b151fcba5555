// Which commands the typed text means, and how well. Its characters stand in one of their texts, in the same order.
import { defaultFilter } from 'cmdk';

/** People leave out accents when they search: "configuracion" means "Configuración". */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '');

/** 0 for no match. Each text counts by itself: together they hold nearly any few letters. */
export function matchTexts(text: string, texts: readonly string[]): number {
  return Math.max(...texts.map((candidate) => defaultFilter(plain(candidate), plain(text))));
}

/** The group with the best match comes first, as it is: Enter takes the first row. */
export function byMatch<Group extends { commands: readonly { label: string; keywords: string[] }[] }>(
  text: string,
  groups: readonly Group[],
): readonly Group[] {
  if (!text) return groups;
  const best = ({ commands }: Group) =>
    Math.max(...commands.map(({ label, keywords }) => matchTexts(text, [label, ...keywords])));
  return groups.toSorted((one, other) => best(other) - best(one));
}
