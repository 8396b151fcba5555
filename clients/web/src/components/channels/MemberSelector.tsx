// Picks people of the organisation, for a private channel.
import { X } from 'lucide-react';
import { useState } from 'react';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { nameOfPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

const MOST_OFFERED = 10;

export interface MemberSelectorProps {
  /** In the order in which they were picked. */
  selectedIds: readonly number[];
  onChange: (ids: number[]) => void;
  /** Is among the members anyway. */
  withoutId?: number;
}

export function MemberSelector({ selectedIds, onChange, withoutId }: MemberSelectorProps) {
  const t = useTranslations('channels.members');
  const { members } = useOrganizationMembers();
  const [search, setSearch] = useState('');
  const wanted = search.toLowerCase();
  const candidates = members
    .filter(({ id }) => id !== withoutId && !selectedIds.includes(id))
    .filter(({ username, name, email }) =>
      [username, name, email].some((text) => text.toLowerCase().includes(wanted)),
    );
  const nameOf = (userId: number) => {
    const person = members.find(({ id }) => id === userId);
    return person ? nameOfPerson(person) : `User #${userId}`;
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the rows in it
    <div onKeyDown={(event) => followArrowKeys(event, 'button[data-person]')}>
      {selectedIds.length > 0 && (
        <ul className="mb-2 flex flex-wrap gap-1">
          {selectedIds.map((id) => (
            <li
              key={id}
              className="flex h-6 max-w-full items-center gap-1 rounded-md bg-secondary pl-2 text-sm"
            >
              <span className="truncate">{nameOf(id)}</span>
              <button
                type="button"
                aria-label={`Remove ${nameOf(id)}`}
                onClick={() => onChange(selectedIds.filter((selected) => selected !== id))}
                className="focus-ring rounded-sm p-1 text-muted-foreground hover:text-foreground"
              >
                <X className="size-3.5" />
              </button>
            </li>
          ))}
        </ul>
      )}
      <SearchField value={search} onValueChange={setSearch} placeholder={t('searchPlaceholder')} />
      <div className="mt-1 h-32 overflow-y-auto">
        {candidates.slice(0, MOST_OFFERED).map(({ id, email, ...person }) => (
          <button
            key={id}
            type="button"
            data-person
            onClick={() => onChange([...selectedIds, id])}
            className={cn(rowLook, 'w-full')}
          >
            <span className="truncate">{nameOfPerson(person)}</span>
            <span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">{email}</span>
          </button>
        ))}
        {candidates.length === 0 && <p className="px-2 py-1 text-muted-foreground">{t('empty')}</p>}
      </div>
    </div>
  );
}
