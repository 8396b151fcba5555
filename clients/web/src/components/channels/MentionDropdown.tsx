// Who can be mentioned, above the text that is being written.
import { Cpu } from 'lucide-react';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { MentionCandidate } from './use-mention-candidates.ts';

const DISTANCE = 4;

export interface MentionDropdownProps {
  id: string;
  items: readonly MentionCandidate[];
  activeIndex: number;
  onPick: (candidate: MentionCandidate) => void;
  /** The field that is written in. */
  anchor: RefObject<HTMLElement | null>;
}

export const mentionOptionId = (listId: string, index: number) => `${listId}-${index}`;

export function MentionDropdown({ id, items, activeIndex, onPick, anchor }: MentionDropdownProps) {
  const t = useTranslations();
  const [place, setPlace] = useState<{ left: number; bottom: number }>();
  useLayoutEffect(() => {
    const box = anchor.current?.getBoundingClientRect();
    if (box) setPlace({ left: box.left, bottom: window.innerHeight - box.top + DISTANCE });
  }, [anchor]);
  return createPortal(
    <div
      id={id}
      role="listbox"
      aria-label={t('channels.composer.mention')}
      style={place}
      className="fixed z-[60] max-h-48 w-64 scroll-pt-7 overflow-y-auto rounded-md border bg-popover p-1 pt-0 text-popover-foreground shadow-popover"
    >
      {items.map((item, index) => (
        <div key={`${item.type}:${item.key}`}>
          {item.type !== items[index - 1]?.type && (
            <p className="sticky top-0 bg-popover px-2 pt-2 pb-1 text-muted-foreground text-xs">
              {t(item.type === 'user' ? 'mesh.mention.members' : 'mesh.mention.pods')}
            </p>
          )}
          <Candidate
            id={mentionOptionId(id, index)}
            candidate={item}
            isActive={index === activeIndex}
            onPick={() => onPick(item)}
          />
        </div>
      ))}
    </div>,
    document.body,
  );
}

interface CandidateProps {
  id: string;
  candidate: MentionCandidate;
  isActive: boolean;
  onPick: () => void;
}

function Candidate({ id, candidate, isActive, onPick }: CandidateProps) {
  const row = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (isActive) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  const { type, displayName, description, avatarUrl } = candidate;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the text; the active entry is told to it
    <div
      ref={row}
      id={id}
      role="option"
      aria-selected={isActive}
      onMouseDown={(event) => {
        event.preventDefault();
        onPick();
      }}
      className={cn(
        'flex cursor-default items-center gap-2 rounded-sm px-2 py-1',
        isActive ? 'bg-accent' : 'hover:bg-accent/50',
      )}
    >
      {type === 'pod' ? (
        <Avatar name={displayName} className="size-6 bg-primary text-primary-foreground">
          <Cpu />
        </Avatar>
      ) : (
        <Avatar name={displayName} picture={avatarUrl} className="size-6" />
      )}
      <span className="min-w-0">
        <span className="block truncate">{displayName}</span>
        {description && <span className="block truncate text-muted-foreground text-xs">{description}</span>}
      </span>
    </div>
  );
}
