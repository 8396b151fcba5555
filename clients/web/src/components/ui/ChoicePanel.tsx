// The panel of a `SearchSelect` or `MultiSelect`: a search field and the options that match.
import { Check } from 'lucide-react';
import { type KeyboardEvent, memo, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type ChoiceOption, matchingOptions } from './choice-options.ts';
import { cn } from './class-names.ts';
import { targetIndex } from './list-keys.ts';
import { SearchField } from './SearchField.tsx';
import { SkeletonRows } from './Skeleton.tsx';

export interface ChoiceTexts {
  /** In the search field. */
  searchText?: string;
  /** Shown when no option matches. */
  noMatchText?: string;
  /** Shown when there are no options at all. */
  emptyText?: string;
}

export interface ChoicePanelProps extends ChoiceTexts {
  /** Undefined while they load. */
  options: readonly ChoiceOption[] | undefined;
  chosen: readonly string[];
  /** Several may be chosen. */
  multiple?: boolean;
  onPick: (value: string) => void;
  /** Called when Tab leaves the panel. */
  onLeave: () => void;
  label: string;
}

export function ChoicePanel({
  options,
  chosen,
  multiple = false,
  onPick,
  onLeave,
  label,
  searchText,
  noMatchText,
  emptyText,
}: ChoicePanelProps) {
  const t = useTranslations();
  const searchLabel = searchText ?? t('common.search');
  const panel = useRef<HTMLDivElement>(null);
  const listId = useId();
  const [query, setQuery] = useState('');
  const found = matchingOptions(options ?? [], query);
  const [activeValue, setActiveValue] = useState<string | undefined>(chosen[0]);
  const active = Math.max(
    found.findIndex(({ value }) => value === activeValue),
    0,
  );

  // In the top layer, so that no scrolling container clips it.
  useLayoutEffect(() => {
    const element = panel.current;
    if (element?.showPopover) {
      element.popover = 'manual';
      element.showPopover();
    }
    element?.querySelector('input')?.focus();
    element?.querySelector('[aria-selected=true]')?.scrollIntoView?.({ block: 'nearest' });
  }, []);

  const rowId = (option: ChoiceOption) => `${listId}-${encodeURIComponent(option.value)}`;
  const pick = useLatest((option: ChoiceOption) => {
    if (option.disabled) return;
    setActiveValue(option.value);
    onPick(option.value);
  });
  const followKeys = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Tab') return onLeave();
    if (event.key === 'Enter') {
      // Enter must not submit the surrounding form.
      event.preventDefault();
      const option = found[active];
      if (option) pick(option);
      return;
    }
    // Home and End move the cursor while there is a text.
    const next = query && /^(Home|End)$/.test(event.key) ? undefined : event.key;
    const index = next === undefined ? undefined : targetIndex(next, active, found.length);
    const target = index === undefined ? undefined : found[index];
    if (!target) return;
    event.preventDefault();
    setActiveValue(target.value);
    document.getElementById(rowId(target))?.scrollIntoView?.({ block: 'nearest' });
  };

  return (
    <div
      ref={panel}
      // Shrinks to the space below the field, down to a few options; with less space it opens above.
      className={cn(
        options?.length !== 0 && 'min-h-40',
        'fixed inset-auto m-0 my-1 max-h-[calc(100%-8px)] flex flex-col w-[max(anchor-size(width),14rem)] max-w-[calc(100vw-1rem)] animate-appear rounded-md border bg-popover p-1 text-popover-foreground shadow-popover [position-anchor:--choice] [position-area:end_span-end] [position-try-fallbacks:flip-block,flip-inline,flip-block_flip-inline]',
      )}
    >
      <SearchField
        className="shrink-0"
        value={query}
        onValueChange={(next) => {
          setQuery(next);
          setActiveValue(undefined);
        }}
        placeholder={searchLabel}
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={found[active] && rowId(found[active])}
        aria-label={`${label}: ${searchLabel}`}
        onKeyDown={followKeys}
      />
      {options === undefined ? (
        <SkeletonRows rows={4} className="mt-1" />
      ) : (
        <div
          id={listId}
          role="listbox"
          aria-label={label}
          aria-multiselectable={multiple || undefined}
          // The focus stays in the search field, which handles the keys.
          onMouseDown={(event) => event.preventDefault()}
          className="mt-1 max-h-60 min-h-0 overflow-y-auto overscroll-contain"
        >
          {found.map((option, index) => (
            <OptionRow
              key={option.value}
              id={rowId(option)}
              option={option}
              isActive={index === active}
              isChosen={chosen.includes(option.value)}
              onPick={pick}
              onPoint={setActiveValue}
            />
          ))}
        </div>
      )}
      {options && found.length === 0 && (
        <p role="status" className="px-2 py-3 text-center text-muted-foreground text-xs">
          {(options.length === 0 ? emptyText : noMatchText) ?? t('commandPalette.noResults')}
        </p>
      )}
    </div>
  );
}

/** A stable function, so that hundreds of rows aren't rendered again. */
function useLatest<Argument>(action: (argument: Argument) => void): (argument: Argument) => void {
  const latest = useRef(action);
  latest.current = action;
  return useState(() => (argument: Argument) => latest.current(argument))[0];
}

interface OptionRowProps {
  id: string;
  option: ChoiceOption;
  isActive: boolean;
  isChosen: boolean;
  onPick: (option: ChoiceOption) => void;
  onPoint: (value: string) => void;
}

const OptionRow = memo(function OptionRow({
  id,
  option,
  isActive,
  isChosen,
  onPick,
  onPoint,
}: OptionRowProps) {
  const { value, text, detail, disabled } = option;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the search field keeps the focus and handles the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the search field points here by aria-activedescendant
    <div
      id={id}
      role="option"
      aria-selected={isChosen}
      aria-disabled={disabled || undefined}
      onPointerMove={() => !isActive && !disabled && onPoint(value)}
      onClick={() => onPick(option)}
      className={cn(
        'flex min-h-8 cursor-default select-none [contain-intrinsic-height:auto_32px] [content-visibility:auto] items-center gap-2 rounded-sm px-2 py-1 text-control',
        isActive && 'bg-accent text-accent-foreground',
        disabled && 'opacity-50',
      )}
    >
      <span className="min-w-0 flex-1 [overflow-wrap:anywhere]">
        {text}
        {detail && <span className="text-muted-foreground"> {detail}</span>}
      </span>
      <Check className={cn('size-4 shrink-0', !isChosen && 'invisible')} />
    </div>
  );
});
