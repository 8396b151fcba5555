// A searchable choice of a member of the organisation.

import { SearchSelect } from '@/components/ui/SearchSelect.tsx';
import {
  nameOfPerson,
  type OrganizationPerson,
  useOrganizationMembers,
} from '@/lib/account/organization-members.ts';

const NOBODY = { value: '0', text: 'Nobody' };

export interface UserPickerProps {
  /** 0 when nobody is chosen. */
  userId: number;
  label: string;
  placeholder: string;
  /** False shows the placeholder even though a user is chosen. */
  showsUser?: boolean;
  /** Undefined when the choice is cleared. */
  onPick: (person: OrganizationPerson | undefined) => void;
  className?: string;
}

/** A page may have many pickers: the members are loaded once for all of them. */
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
  // A user who has left the organisation stays selected.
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
        // Picking a former member who is already selected changes nothing.
        if (person || value !== String(userId)) onPick(person);
      }}
      className={className}
    />
  );
}
