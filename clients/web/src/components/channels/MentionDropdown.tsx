// The list of users and pods that can be mentioned, above the input field.
import { Cpu } from 'lucide-react';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { LongList, type LongListHandle } from '@/components/ui/LongList.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { mentionOptionId } from './mention-option-id.ts';
import type { MentionCandidate } from './use-mention-candidates.ts';

/**
 * Gap in pixels between the top of the input field and the bottom of the list.
 */
const DISTANCE = 4;

export interface MentionDropdownProps {
  /**
   * Id of the list box and the base of the option ids. The input field builds its
   * `aria-activedescendant` from the same id with `mentionOptionId`, so both have to use the same
   * value.
   */
  id: string;
  items: readonly MentionCandidate[];
  /**
   * Counts through `items` as a whole, across the groups. If no item has this index, no option is
   * marked and nothing is scrolled.
   */
  activeIndex: number;
  onPick: (candidate: MentionCandidate) => void;
  /** The input field. */
  anchor: RefObject<HTMLElement | null>;
}

/**
 * Keeps a candidate together with its place in the whole list, so that a row can be rendered from
 * this object alone.
 */
interface Row {
  item: MentionCandidate;
  index: number;
  /**
   * The heading is drawn inside the row that begins the group. It is therefore no entry of its own
   * and doesn't shift the indices.
   */
  beginsGroup: boolean;
}

/**
 * The type keeps a user and a pod with the same `key` apart: "user:7" and "pod:7" are different
 * rows.
 */
const keyOf = ({ item }: Row) => `${item.type}:${item.key}`;

export function MentionDropdown({ id, items, activeIndex, onPick, anchor }: MentionDropdownProps) {
  const t = useTranslations();
  const [position, setPosition] = useState<{ left: number; bottom: number }>();
  // A layout effect, so that the position is set before the browser paints and the list doesn't
  // flash up elsewhere first.
  useLayoutEffect(() => {
    const box = anchor.current?.getBoundingClientRect();
    // Measured from the lower edge of the window, so the list grows upwards and stays just above
    // the field however many rows it has. In a window 800 pixels high with the field's top at 700,
    // `bottom` is 800 - 700 + 4 = 104.
    if (box) setPosition({ left: box.left, bottom: window.innerHeight - box.top + DISTANCE });
  }, [anchor]);
  // Compares each item with the one before it, which relies on items of a type standing together.
  // The types user, user, pod give true, false, true, but user, pod, user would give the users a
  // second heading. The first item has no predecessor, so it begins a group.
  const rows = items.map((item, index) => ({
    item,
    index,
    beginsGroup: item.type !== items[index - 1]?.type,
  }));
  const list = useRef<LongListHandle>(null);
  const active = rows[activeIndex];
  // A string, because the row objects are rebuilt on each render. The effect below thus runs when
  // another candidate becomes active, and not merely because the component rendered again.
  const activeKey = active && keyOf(active);
  useLayoutEffect(() => {
    if (activeKey) list.current?.scrollToRow(activeKey);
  }, [activeKey]);
  // Placed in the body, so that no ancestor of the input field can clip the list or, through a
  // transform, change what its `fixed` position refers to.
  return createPortal(
    <div
      id={id}
      role="listbox"
      aria-label={t('channels.composer.mention')}
      style={position}
      // Keeps the focus in the input field.
      onMouseDown={(event) => event.preventDefault()}
      className="fixed z-[60] w-64 rounded-md border bg-popover p-1 pt-0 text-popover-foreground shadow-popover"
    >
      <LongList
        ref={list}
        className="max-h-46"
        hasOwnRoles
        items={rows}
        keyOf={keyOf}
        rowHeight={44}
        row={({ item, index, beginsGroup }) => (
          <>
            {beginsGroup && (
              <p className="px-2 pt-2 pb-1 text-muted-foreground text-xs">
                {t(item.type === 'user' ? 'mesh.mention.members' : 'mesh.mention.pods')}
              </p>
            )}
            <Candidate
              id={mentionOptionId(id, index)}
              candidate={item}
              isActive={index === activeIndex}
              ordinal={[index + 1, items.length]}
              onPick={() => onPick(item)}
            />
          </>
        )}
      />
    </div>,
    document.body,
  );
}

interface CandidateProps {
  id: string;
  candidate: MentionCandidate;
  isActive: boolean;
  /** For assistive technology, since only the visible candidates are rendered. */
  ordinal: [index: number, count: number];
  onPick: () => void;
}

/**
 * Picks on mouse down rather than on click. The event then bubbles to the list box, whose
 * `preventDefault` keeps the focus in the input field. Otherwise the field would lose it, and its
 * blur handler would close the list.
 */
function Candidate({ id, candidate, isActive, ordinal, onPick }: CandidateProps) {
  const { type, displayName, description, avatarUrl } = candidate;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the input field, which names the active option
    <div
      id={id}
      role="option"
      aria-selected={isActive}
      aria-posinset={ordinal[0]}
      aria-setsize={ordinal[1]}
      onMouseDown={onPick}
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
