// Chooses who works on a ticket, out of the organisation's people.
import { Check, ChevronDown } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { cn } from '@/components/ui/class-names.ts';
import { fieldLook } from '@/components/ui/Input.tsx';
import { rowLook } from '@/components/ui/row-look.ts';
import { useEscape } from '@/components/ui/use-escape.ts';
import { type OrganizationPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface AssigneeSelectProps {
  id: string;
  /** In the order in which they were chosen. */
  value: readonly number[];
  onChange: (ids: number[]) => void;
}

const nameOf = ({ name, username, email }: OrganizationPerson) => name || username || email;

export function AssigneeSelect({ id, value, onChange }: AssigneeSelectProps) {
  const t = useTranslations('tickets.detail');
  const { members } = useOrganizationMembers();
  const [isOpen, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!isOpen) return;
    const closeOnPressOutside = ({ target }: MouseEvent) => {
      if (!box.current?.contains(target as Node)) setOpen(false);
    };
    document.addEventListener('mousedown', closeOnPressOutside);
    return () => document.removeEventListener('mousedown', closeOnPressOutside);
  }, [isOpen]);
  useEscape(() => {
    if (!isOpen) return false;
    setOpen(false);
    box.current?.querySelector('button')?.focus();
    return true;
  });
  const chosen = members.filter((person) => value.includes(person.id)).map(nameOf);
  const toggle = (userId: number) =>
    onChange(value.includes(userId) ? value.filter((other) => other !== userId) : [...value, userId]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the button and the rows in it
    <div ref={box} onKeyDown={(event) => isOpen && followArrowKeys(event, 'button')}>
      <button
        id={id}
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={cn(fieldLook, 'flex h-9 items-center gap-2 px-3 text-left')}
      >
        <span className={cn('min-w-0 flex-1 truncate', chosen.length === 0 && 'text-muted-foreground')}>
          {chosen.join(', ') || t('noAssignees')}
        </span>
        <ChevronDown
          className={cn('size-4 text-muted-foreground transition-transform', isOpen && 'rotate-180')}
        />
      </button>
      {isOpen && (
        <div className="mt-1 max-h-40 overflow-y-auto rounded-md border p-1">
          {members.length === 0 && <p className="px-2 py-1 text-muted-foreground">{t('noAssignees')}</p>}
          {members.map((person) => {
            const isChosen = value.includes(person.id);
            return (
              <button
                key={person.id}
                type="button"
                aria-pressed={isChosen}
                onClick={() => toggle(person.id)}
                className={cn(rowLook, 'w-full')}
              >
                <Check className={cn(!isChosen && 'invisible')} />
                <Avatar name={nameOf(person)} picture={person.avatarUrl} className="size-5" />
                <span className="truncate">{nameOf(person)}</span>
              </button>
            );
          })}
        </div>
      )}
    </div>
  );
}
