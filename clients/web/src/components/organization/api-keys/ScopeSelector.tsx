// The scopes of a key as a list of check boxes.
import { useId } from 'react';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { ALL_SCOPES, SCOPE_DESCRIPTION_KEYS, SCOPE_LABEL_KEYS } from './api-key-scopes.ts';

/**
 * Draws one check box for each entry of `ALL_SCOPES` and keeps no state of its own. What is ticked
 * comes from `selectedScopes`, and a press only reports the scope through `onToggle`, so the
 * parent has to pass a new list before the box changes.
 */
export interface ScopeSelectorProps {
  selectedScopes: readonly string[];
  onToggle: (scope: string) => void;
  t: Translator;
}

/**
 * A selected scope that isn't in `ALL_SCOPES` gets no box, so it can't be taken away here, yet it
 * stays in the parent's list.
 */
export function ScopeSelector({ selectedScopes, onToggle, t }: ScopeSelectorProps) {
  // Prefixes the id of each box, so that two selectors on one page don't share ids and a label
  // ticks the box it belongs to.
  const ids = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: the field's label stands outside
    <div
      role="group"
      aria-label={t('settings.apiKeys.createDialog.scopesLabel')}
      className="divide-y rounded-md border"
    >
      {ALL_SCOPES.map((scope) => (
        <label
          key={scope}
          htmlFor={`${ids}-${scope}`}
          className="flex items-start gap-3 px-3 py-2 hover:bg-muted"
        >
          <Checkbox
            id={`${ids}-${scope}`}
            checked={selectedScopes.includes(scope)}
            onCheckedChange={() => onToggle(scope)}
            className="mt-0.5"
          />
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap items-baseline justify-between gap-x-2">
              <span className="font-medium">{t(SCOPE_LABEL_KEYS[scope])}</span>
              <code className="font-mono text-muted-foreground text-xs">{scope}</code>
            </span>
            <span className="block text-muted-foreground text-xs">{t(SCOPE_DESCRIPTION_KEYS[scope])}</span>
          </span>
        </label>
      ))}
    </div>
  );
}
