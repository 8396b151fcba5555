// What the fields of an agent's configuration are called. Fields without texts go by their own name.
import { useMemo } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface FieldTexts {
  label: string;
  /** Empty when there is nothing to add. */
  description: string;
  getOptionLabel: (value: string) => string;
}

/** "edit_format" reads "Edit Format". */
export function humanisedName(name: string): string {
  return name.replaceAll('_', ' ').replace(/(^|\s)\S/g, (start) => start.toUpperCase());
}

export function useFieldTranslation(agentSlug: string, fieldName: string): FieldTexts {
  const t = useTranslations();
  return useMemo(() => {
    const base = `agent.${agentSlug}.fields.${fieldName}`;
    const textOr = (key: string, otherwise: string) => (t.has(key) ? t(key) : otherwise);
    return {
      label: textOr(`${base}.label`, humanisedName(fieldName)),
      description: textOr(`${base}.description`, ''),
      getOptionLabel: (value) => textOr(`${base}.options.${value}`, value || humanisedName(fieldName)),
    };
  }, [t, agentSlug, fieldName]);
}
