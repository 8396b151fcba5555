// Selects members of the organisation for a private channel.
import { MultiSelect } from '@/components/ui/MultiSelect.tsx';
import { nameOfPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface MemberSelectorProps {
  /** In the order in which they were selected. */
  selectedIds: readonly number[];
  onChange: (ids: number[]) => void;
  /** The user who creates the channel is a member anyway. */
  withoutId?: number;
}

export function MemberSelector({ selectedIds, onChange, withoutId }: MemberSelectorProps) {
  const t = useTranslations('channels.members');
  const common = useTranslations('common');
  const { members, loading, failed } = useOrganizationMembers();
  const options = members
    .filter(({ id }) => id !== withoutId)
    .map((person) => ({ value: String(person.id), text: nameOfPerson(person), detail: person.email }));
  return (
    <MultiSelect
      label={t('available')}
      options={loading ? undefined : options}
      values={selectedIds.map(String)}
      onChange={(values) => onChange(values.map(Number))}
      placeholder={t('searchPlaceholder')}
      removeLabel={(name) => common('removeNamed', { name })}
      searchText={t('searchPlaceholder')}
      noMatchText={t('empty')}
      emptyText={failed ? common('notLoaded.it') : t('empty')}
    />
  );
}
