// The open palette: a line to type into, and the list under it.
import { defaultFilter, Command as Menu } from 'cmdk';
import { Search } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { DialogPanel } from '@/components/ui/Dialog.tsx';
import { Kbd } from '@/components/ui/Kbd.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CommandGroups, type CommandGroupsProps } from './CommandGroups.tsx';
import {
  firstResultValue,
  isSearchResult,
  SearchResultGroups,
  type SearchResultGroupsProps,
} from './SearchResultGroups.tsx';
import type { Command } from './use-commands.ts';

export interface CommandPalettePanelProps extends SearchResultGroupsProps, Omit<CommandGroupsProps, 't'> {
  text: string;
  onTextChange: (text: string) => void;
  loading: boolean;
  /** Asked for by a press on the backdrop. */
  onClose: () => void;
}

function matchRow(value: string, text: string, keywords?: string[]): number {
  return isSearchResult(value) ? 1 : defaultFilter(value, text, keywords);
}

/** The row of the command that the text matches best. */
function bestCommand(text: string, commands: readonly Command[]): string | undefined {
  const matches = commands.map(({ label, keywords }) => ({
    label,
    score: text ? matchRow(label, text, keywords) : 1,
  }));
  const best = Math.max(...matches.map(({ score }) => score));
  return best > 0 ? matches.find(({ score }) => score === best)?.label : undefined;
}

function KeyCap({ children }: { children: ReactNode }) {
  return <kbd className="rounded-sm border bg-muted px-1 font-sans text-xs leading-4">{children}</kbd>;
}

export default function CommandPalettePanel({
  text,
  onTextChange,
  loading,
  onClose,
  navigationCommands,
  actionCommands,
  onSelect,
  ...results
}: CommandPalettePanelProps) {
  const t = useTranslations();
  const [chosenRow, setChosenRow] = useState('');
  const movedByKey = useRef(false);

  // What is found comes a moment after the last key. It must not take Enter from the command that was chosen till then.
  const firstChoice =
    bestCommand(text, [...navigationCommands, ...actionCommands]) ?? firstResultValue(results) ?? '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: the menu chooses its first row with every change of the text
  useEffect(() => {
    if (!movedByKey.current) setChosenRow(firstChoice);
  }, [firstChoice, text]);

  return (
    <Primitive.Root open onOpenChange={onClose}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-50 animate-fade bg-overlay backdrop-blur-xs" />
        <DialogPanel
          aria-describedby={undefined}
          // The palette's own listener hears Escape as well, and empties the text.
          onEscapeKeyDown={(event) => event.preventDefault()}
          className="fixed inset-x-4 top-[20%] z-50 mx-auto max-w-xl animate-appear overflow-hidden rounded-md border bg-popover text-popover-foreground shadow-dialog outline-none"
        >
          <Primitive.Title className="sr-only">{t('commandPalette.placeholder')}</Primitive.Title>
          <Menu
            loop
            filter={matchRow}
            value={chosenRow}
            onValueChange={setChosenRow}
            onKeyDown={(event: KeyboardEvent) => {
              movedByKey.current ||= event.key.startsWith('Arrow');
            }}
          >
            <div className="flex h-12 items-center gap-3 border-b px-4">
              <Search className="size-4 shrink-0 text-muted-foreground" />
              <Menu.Input
                autoFocus
                value={text}
                onValueChange={(next) => {
                  movedByKey.current = false;
                  onTextChange(next);
                }}
                placeholder={t('commandPalette.placeholder')}
                className="h-full min-w-0 flex-1 bg-transparent text-control outline-none placeholder:text-muted-foreground"
              />
              <KeyCap>esc</KeyCap>
            </div>
            <Menu.List className="max-h-80 scroll-py-2 overflow-y-auto pt-2">
              {loading && (
                <Menu.Loading>
                  <p className="px-4 py-1.5 text-muted-foreground text-xs">{t('commandPalette.searching')}</p>
                </Menu.Loading>
              )}
              <Menu.Empty className="py-8 text-center text-muted-foreground">
                {t('commandPalette.noResults')}
              </Menu.Empty>
              <SearchResultGroups {...results} />
              <CommandGroups
                navigationCommands={navigationCommands}
                actionCommands={actionCommands}
                onSelect={onSelect}
                t={t}
              />
            </Menu.List>
          </Menu>
          <div className="flex items-center gap-4 border-t px-4 py-2 text-muted-foreground text-xs">
            <span className="flex items-center gap-1.5">
              <KeyCap>↑↓</KeyCap> {t('commandPalette.navigate')}
            </span>
            <span className="flex items-center gap-1.5">
              <KeyCap>↵</KeyCap> {t('commandPalette.select')}
            </span>
            <span className="ml-auto">
              <Kbd shortcut="mod+k" className="opacity-100" /> {t('commandPalette.toOpen')}
            </span>
          </div>
        </DialogPanel>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
