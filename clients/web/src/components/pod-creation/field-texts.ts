// The labels and descriptions of an agent's configuration fields. Fields without a text are labelled with their name.
import { useMemo } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface FieldTexts {
  label: string;
  /** May be empty. */
  description: string;
  getOptionLabel: (value: string) => string;
}

/** Turns "edit_format" into "Edit Format". */
function humanisedName(name: string): string {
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
