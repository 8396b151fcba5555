// A choice of one person of the organisation, found by typing.

import { SearchSelect } from '@/components/ui/SearchSelect.tsx';
import {
  nameOfPerson,
  type OrganizationPerson,
  useOrganizationMembers,
} from '@/lib/account/organization-members.ts';

const NOBODY = { value: '0', text: 'Nobody' };

export interface UserPickerProps {
  /** 0 for nobody. */
  userId: number;
  label: string;
  placeholder: string;
  /** False: the placeholder stands there although somebody is chosen. */
  showsUser?: boolean;
  /** Nothing when the choice is taken back. */
  onPick: (person: OrganizationPerson | undefined) => void;
  className?: string;
}

/** Many pickers stand on one page: they ask once. */
function usePeople() {
  const { members } = useOrganizationMembers(false);
  return useOrganizationMembers(members.length === 0);
}

export function UserPicker({
  userId,
  label,
  placeholder,
  showsUser = true,
  onPick,
  className,
}: UserPickerProps) {
  const { members, loading, failed } = usePeople();
  const people = members.map((person) => {
    const text = nameOfPerson(person);
    return { value: String(person.id), text, detail: text === person.username ? '' : person.username };
  });
  const isSet = userId > 0;
  // Who left the organisation stays chosen.
  const former = isSet && !loading && !members.some(({ id }) => id === userId);
  const options = [
    ...(isSet ? [NOBODY] : []),
    ...(former ? [{ value: String(userId), text: `User ${userId}` }] : []),
    ...people,
  ];
  return (
    <SearchSelect
      label={label}
      placeholder={placeholder}
      searchText="Search people"
      noMatchText="Nobody found"
      emptyText={failed ? 'The people could not be loaded' : 'Nobody to choose from'}
      options={loading ? undefined : options}
      value={isSet && showsUser ? String(userId) : ''}
      onChange={(value) => {
        const person = members.find(({ id }) => String(id) === value);
        // Whoever has left the organisation stays chosen when they are picked again.
        if (person || value !== String(userId)) onPick(person);
      }}
      className={className}
    />
  );
}
