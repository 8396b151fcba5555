/*
 * Draws a picker of repositories and translates between the caller's numeric id and the text
 * values of the select. The caller owns the choice: a pick goes out through `onSelect` and comes
 * back as `selectedRepositoryId`.
 */
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface PodRepositorySelectProps {
  repositories: readonly Pick<CachedRepository, 'id' | 'slug'>[];
  selectedRepositoryId: number | null;
  onSelect: (repositoryId: number | null) => void;
  t: Translator;
}

export function PodRepositorySelect({
  repositories,
  selectedRepositoryId,
  onSelect,
  t,
}: PodRepositorySelectProps) {
  // The empty string stands for null in both directions: 5 is shown as "5" and reported as 5.
  return (
    <OptionSelect
      label={t('ide.createPod.selectRepository')}
      value={selectedRepositoryId === null ? '' : String(selectedRepositoryId)}
      onChange={(id) => onSelect(id ? Number(id) : null)}
      options={[
        { value: '', text: t('ide.createPod.selectRepositoryPlaceholder'), isPrompt: true },
        ...repositories.map(({ id, slug }) => ({ value: String(id), text: slug })),
      ]}
    />
  );
}
