// Selects the assignees of a ticket among the members of the organisation.
import { MultiSelect } from '@/components/ui/MultiSelect.tsx';
import { useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Offers the members as options of a multi-select and reports the chosen ones as user ids. The
 * select works with strings, so ids are converted on the way in and back to numbers on the way
 * out.
 */
export interface AssigneeSelectProps {
  id: string;
  /** In the order in which they were chosen. */
  value: readonly number[];
  onChange: (ids: number[]) => void;
}

export function AssigneeSelect({ id, value, onChange }: AssigneeSelectProps) {
  const t = useTranslations();
  const { members, loading, failed } = useOrganizationMembers();
  // The fallback skips empty strings too: a member with the name '' is shown by username, then by
  // email.
  const options = members.map(({ id: userId, name, username, email }) => ({
    value: String(userId),
    text: name || username || email,
    detail: email,
  }));
  // Undefined options mean "still loading", while an empty array leads to the empty text, which
  // also tells a failure.
  return (
    <MultiSelect
      id={id}
      label={t('tickets.detail.assignees')}
      options={loading ? undefined : options}
      values={value.map(String)}
      onChange={(ids) => onChange(ids.map(Number))}
      placeholder={t('tickets.detail.noAssignees')}
      removeLabel={(name) => t('common.removeNamed', { name })}
      searchText={t('common.search')}
      emptyText={t(failed ? 'common.notLoaded.it' : 'tickets.detail.noAssignees')}
      noMatchText={t('commandPalette.noResults')}
    />
  );
}
