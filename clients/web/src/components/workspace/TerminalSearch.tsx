// Finds text in a terminal's output, its history included.
import type { ISearchOptions } from '@xterm/addon-search';
import { ChevronDown, ChevronUp, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Input } from '@/components/ui/Input.tsx';
import type { PodTerminal } from '@/lib/terminal/setup-terminal.ts';
import { PaneIconButton } from './PaneIconButton.tsx';

/**
 * Connects a text field to the search addon of one terminal. Edits, buttons and the Enter key
 * start searches, while the counts come back separately through the addon's result event and are
 * kept as state for the display. The search is open as long as the component is mounted:
 * unmounting it removes the highlights and returns the focus to the emulator.
 */
const OPTIONS: ISearchOptions = {
  decorations: {
    matchBackground: '#515c6a',
    matchOverviewRuler: '#a0a0a0',
    activeMatchBackground: '#9e6a03',
    // The selection lies over the background.
    activeMatchBorder: '#d7ba7d',
    activeMatchColorOverviewRuler: '#d7ba7d',
  },
};

/**
 * The index counts from zero and is negative when the addon doesn't know which match is the active
 * one.
 */
interface Results {
  resultIndex: number;
  resultCount: number;
}

/**
 * Index 0 of 3 matches reads "1 of 3"; index -1 with a count of 1000 reads "1000+ results".
 */
function resultsText({ resultIndex, resultCount }: Results): string {
  if (resultCount === 0) return 'No results';
  // The emulator counts the matches, but not beyond its limit.
  return resultIndex < 0 ? `${resultCount}+ results` : `${resultIndex + 1} of ${resultCount}`;
}

export interface TerminalSearchProps {
  terminal: PodTerminal;
  /** Changes with every press of the search key, which focuses the field again. */
  asked: number;
  onClose: () => void;
}

export function TerminalSearch({ terminal, asked, onClose }: TerminalSearchProps) {
  const { searchAddon, emulator } = terminal;
  const [text, setText] = useState('');
  // Undefined until the addon first reports, and nothing is shown until then.
  const [results, setResults] = useState<Results>();
  const input = useRef<HTMLInputElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked is what calls for it
  useEffect(() => input.current?.select(), [asked]);

  useEffect(() => {
    // The addon reports results for searches with decorations, so the find calls must keep passing
    // OPTIONS or the count stops following them.
    const listening = searchAddon.onDidChangeResults(setResults);
    return () => {
      listening.dispose();
      searchAddon.clearDecorations();
      emulator.focus();
    };
  }, [searchAddon, emulator]);

  // Runs on each edit and searches upwards, towards older output. An emptied field clears the
  // highlights instead; the last results stay in the state, but the display hides them while there
  // is no text.
  const search = (wanted: string) => {
    setText(wanted);
    if (wanted) searchAddon.findPrevious(wanted, { ...OPTIONS, incremental: true });
    else searchAddon.clearDecorations();
  };
  const previous = () => searchAddon.findPrevious(text, OPTIONS);
  const next = () => searchAddon.findNext(text, OPTIONS);
  const onKeyDown = (event: KeyboardEvent) => {
    // Comes before the other checks, so that no key typed in the field reaches the handlers of the
    // elements around it.
    event.stopPropagation();
    // Enter or Escape may belong to an input method that is still composing; taking it here would
    // jump to a match or close the search in the middle of a word.
    if (event.nativeEvent.isComposing) return;
    // Enter goes to the previous match, like the search while typing, and Shift+Enter to the next.
    if (event.key === 'Escape') onClose();
    else if (event.key === 'Enter') event.shiftKey ? next() : previous();
  };

  return (
    // In a narrow pane the field has a line of its own.
    <search className="absolute top-2 right-4 z-20 flex items-center justify-end gap-1 rounded-md border bg-popover py-1 pr-1 pl-1.5 shadow-popover @max-[400px]:inset-x-2 @max-[400px]:flex-wrap @max-[180px]:inset-x-1 @max-[400px]:pl-1 @max-[130px]:gap-0.5 @max-[130px]:[&_button]:w-4.5">
      <Input
        ref={input}
        value={text}
        onChange={(event) => search(event.target.value)}
        onKeyDown={onKeyDown}
        placeholder="Find"
        aria-label="Find in terminal"
        className="h-7 w-44 @max-[400px]:w-full"
      />
      <output className="@min-[400px]:min-w-20 text-center text-muted-foreground text-xs tabular-nums @max-[400px]:flex-1 @max-[130px]:sr-only">
        {text && results && resultsText(results)}
      </output>
      <PaneIconButton title="Previous match" icon={<ChevronUp />} onClick={previous} />
      <PaneIconButton title="Next match" icon={<ChevronDown />} onClick={next} />
      <PaneIconButton title="Close" icon={<X />} onClick={onClose} />
    </search>
  );
}
