// Fuzzy matching of the typed text with the commands: its characters have to occur in one of their texts, in the same order.
import { defaultFilter } from 'cmdk';

/** Without accents, which users leave out when they search: "configuracion" finds "Configuración". */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '');

/** 0 for no match. Each text is matched by itself: together they would contain nearly any few characters. */
export function matchTexts(text: string, texts: readonly string[]): number {
  return Math.max(...texts.map((candidate) => defaultFilter(plain(candidate), plain(text))));
}

/** Moves the group with the best match to the top, since Enter runs the first row. */
export function byMatch<Group extends { commands: readonly { label: string; keywords: string[] }[] }>(
  text: string,
  groups: readonly Group[],
): readonly Group[] {
  if (!text) return groups;
  const best = ({ commands }: Group) =>
    Math.max(...commands.map(({ label, keywords }) => matchTexts(text, [label, ...keywords])));
  return groups.toSorted((one, other) => best(other) - best(one));
}
