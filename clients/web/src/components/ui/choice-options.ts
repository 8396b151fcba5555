// The options of searchable choices, and the search among them.
import { comparable } from '@/lib/i18n/text-search.ts';

export interface ChoiceOption {
  value: string;
  text: string;
  /** Shown after the text, less prominent. The search covers it. */
  detail?: string;
  disabled?: boolean;
}

/** The options that contain every word of the query. Those that start with it come first. */
export function matchingOptions(options: readonly ChoiceOption[], query: string): readonly ChoiceOption[] {
  const wanted = comparable(query.trim());
  if (!wanted) return options;
  const words = wanted.split(/\s+/);
  const found = options.filter(({ text, detail = '' }) => {
    const searched = comparable(`${text} ${detail}`);
    return words.every((word) => searched.includes(word));
  });
  const beginsWith = ({ text }: ChoiceOption) => comparable(text).startsWith(wanted);
  return [...found.filter(beginsWith), ...found.filter((option) => !beginsWith(option))];
}
