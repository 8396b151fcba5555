// The open palette: an input and a list.
import { Command as Menu } from 'cmdk';
import { Search } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';
import { AnnouncedText } from '@/components/ui/Announcer.tsx';
import { DialogPanel } from '@/components/ui/Dialog.tsx';
import { Kbd } from '@/components/ui/Kbd.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CommandGroups, type CommandGroupsProps } from './CommandGroups.tsx';
import { matchTexts } from './match-commands.ts';
import { isSearchResult } from './result-values.ts';
import { SearchResultGroups, type SearchResultGroupsProps } from './SearchResultGroups.tsx';

/**
 * Leaves out t because the panel gets the translator from its own hook and hands it down.
 */
export interface CommandPalettePanelProps extends SearchResultGroupsProps, Omit<CommandGroupsProps, 't'> {
  text: string;
  /**
   * Gets each edit of the input. The input is controlled, so a typed character stays only if the
   * caller passes the new text back.
   */
  onTextChange: (text: string) => void;
  /**
   * Shows the "searching" line. It can still be false while isPending is true, during the delay
   * before a search starts.
   */
  loading: boolean;
  /** The search for the text is still to come or under way. */
  isPending: boolean;
  /** Called on a click on the backdrop. */
  onClose: () => void;
}

/**
 * The menu's filter: 0 hides a row. Search results score 1, because matchRecords has matched them
 * already and their value holds a key, not the shown name. The ticket "Rebuild the index" has the
 * value "ticket-PRJ-1", which would score 0 for "rebuild" and vanish. The prefix decides, so a
 * command whose label began with "pod-", "ticket-" or "repo-" would show for any text.
 */
function matchRow(value: string, text: string, keywords: string[] = []): number {
  return isSearchResult(value) ? 1 : matchTexts(text, [value, ...keywords]);
}

/**
 * Takes the glyph to show, whereas Kbd is given a shortcut such as "mod+k".
 */
function KeyCap({ children }: { children: ReactNode }) {
  return <kbd className="rounded-sm border bg-muted px-1 font-sans text-xs leading-4">{children}</kbd>;
}

/**
 * What remains in results is the three record lists and their handlers, which go to
 * SearchResultGroups unchanged. A new prop that isn't meant for those groups has to be taken out
 * by name here.
 */
export default function CommandPalettePanel({
  text,
  onTextChange,
  loading,
  isPending,
  onClose,
  navigationCommands,
  actionCommands,
  onSelect,
  ...results
}: CommandPalettePanelProps) {
  const t = useTranslations();

  // The dialog's open is fixed to true, so onClose merely reports the wish to close: the palette
  // disappears once the parent stops rendering it. Since the Escape handler prevents the default,
  // Radix doesn't call onClose for that key.
  return (
    <Primitive.Root open onOpenChange={onClose}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-50 animate-fade bg-overlay backdrop-blur-xs" />
        <DialogPanel
          aria-describedby={undefined}
          // The palette's own listener handles Escape, and clears the text as well.
          onEscapeKeyDown={(event) => event.preventDefault()}
          className="fixed inset-x-4 top-[20%] z-50 mx-auto max-w-xl animate-appear overflow-hidden rounded-md border bg-popover text-popover-foreground shadow-dialog outline-none"
        >
          <Primitive.Title className="sr-only">{t('commandPalette.placeholder')}</Primitive.Title>
          <Menu loop label={t('commandPalette.placeholder')} filter={matchRow}>
            <div className="flex h-12 items-center gap-3 border-b px-4">
              <Search className="size-4 shrink-0 text-muted-foreground" />
              <Menu.Input
                autoFocus
                value={text}
                onValueChange={onTextChange}
                placeholder={t('commandPalette.placeholder')}
                className="h-full min-w-0 flex-1 bg-transparent text-control outline-none placeholder:text-muted-foreground"
              />
              <KeyCap>esc</KeyCap>
            </div>
            <Menu.List className="max-h-80 scroll-py-2 overflow-y-auto pt-2">
              {!isPending && (
                <Menu.Empty className="py-8 text-center text-muted-foreground">
                  <AnnouncedText>{t('commandPalette.noResults')}</AnnouncedText>
                </Menu.Empty>
              )}
              {/* Above the search results, which arrive a moment after the last key: Enter must still run the selected command. */}
              <CommandGroups
                text={text}
                navigationCommands={navigationCommands}
                actionCommands={actionCommands}
                onSelect={onSelect}
                t={t}
              />
              {loading && (
                <Menu.Loading>
                  <p className="px-4 py-1.5 text-muted-foreground text-xs">{t('commandPalette.searching')}</p>
                </Menu.Loading>
              )}
              <SearchResultGroups {...results} />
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
              <Kbd shortcut="mod+k" /> {t('commandPalette.toOpen')}
            </span>
          </div>
        </DialogPanel>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
