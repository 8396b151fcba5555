// What one can choose from by searching, and which of it a search finds.

export interface ChoiceOption {
  value: string;
  text: string;
  /** Shown after the text, less prominent; found as well. */
  detail?: string;
  disabled?: boolean;
}

/** Those that hold every word of the query; the ones that begin with it come first. */
export function matchingOptions(options: readonly ChoiceOption[], query: string): readonly ChoiceOption[] {
  const wanted = query.trim().toLocaleLowerCase();
  if (!wanted) return options;
  const words = wanted.split(/\s+/);
  const found = options.filter(({ text, detail = '' }) => {
    const searched = `${text} ${detail}`.toLocaleLowerCase();
    return words.every((word) => searched.includes(word));
  });
  const beginsWith = ({ text }: ChoiceOption) => text.toLocaleLowerCase().startsWith(wanted);
  return [...found.filter(beginsWith), ...found.filter((option) => !beginsWith(option))];
}
