// Mentions a member of the organisation.

import { AtSign } from 'lucide-react';
import { nameOfPerson, type OrganizationPerson } from '@/lib/account/organization-members.ts';
import { textField } from '@/lib/blocks/block-texts.ts';
import { asNumber } from '@/lib/blocks/record-fields.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { UserPicker } from '../records/UserPicker.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { useFocusWhenNew } from '../use-focus-when-new.ts';

export function MentionRenderer({ block }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  // An id of 0 stands for nobody; it is also what is written when a mention is cleared.
  const userId = asNumber(block.data.user_id);
  const display = textField(block, 'display');
  // A mention needs both the id and the name. If there is an id but no name, the picker shows the
  // user instead of the label above it.
  const isSet = userId !== 0 && display !== '';
  // Called by the picker with a person, or with undefined when there is none. Undefined clears a
  // mention that is set and otherwise writes nothing, so an empty block causes no needless change.
  const mention = (person: OrganizationPerson | undefined) => {
    if (person) {
      const name = nameOfPerson(person);
      write({ user_id: person.id, display: name }, { text: `@${name}` });
    } else if (isSet) {
      // The id and the name are reset together, because one without the other is not a mention.
      write({ user_id: 0, display: '' }, { text: '' });
    }
  };
  const box = useFocusWhenNew(block.id);
  return (
    <BlockChrome block={block} className="w-fit max-w-full">
      <div ref={box} className="my-1 flex items-center gap-1">
        {isSet && (
          <span className="flex h-6 min-w-0 items-center gap-0.5 rounded-full bg-secondary px-2 text-secondary-foreground">
            <AtSign className="size-3.5 shrink-0 text-muted-foreground" />
            <span className="truncate">{display}</span>
          </span>
        )}
        <UserPicker
          userId={userId}
          label={isSet ? 'Change the person' : 'Person'}
          placeholder={isSet ? 'change' : 'Pick a user…'}
          showsUser={!isSet && userId !== 0}
          onPick={mention}
          className={
            isSet
              ? 'w-auto shrink-0 [&>button]:h-6 [&>button]:border-transparent [&>button]:px-1 [&>button]:text-xs'
              : 'w-56'
          }
        />
      </div>
    </BlockChrome>
  );
}
