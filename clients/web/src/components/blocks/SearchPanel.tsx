// Searches the workspace by meaning and opens the block that the user picks. The query is kept while the panel is
// closed.

import { Search } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { useState } from 'react';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { DialogPanel } from '@/components/ui/Dialog.tsx';
import type { SearchHit } from '@/lib/blocks/block-client.ts';
import { highlight } from '@/lib/blocks/search-highlight.ts';
import { type BlockSearch, useBlockSearch } from './use-block-search.ts';

/**
 * Keeps the query, passes it to `useBlockSearch`, and spreads the result into a list that shows
 * either one message or the hits. Picking a hit closes the panel and hands the block's id to the
 * owner. The arrow keys work on elements that match `button[data-hit]`, so every result button
 * needs that attribute.
 */
export interface SearchPanelProps {
  workspaceID: string;
  open: boolean;
  /**
   * Also called through `onOpenChange`, for example on Escape or a press outside. The dialog is
   * controlled, so it stays visible until the owner sets `open` to false.
   */
  onClose: () => void;
  onJumpToBlock: (blockId: string) => void;
}

export function SearchPanel({ workspaceID, open, onClose, onJumpToBlock }: SearchPanelProps) {
  // Lives outside the dialog's content, which Radix unmounts on closing. The input selects its
  // text on focus, so typing replaces the query left from last time.
  const [query, setQuery] = useState('');
  const search = useBlockSearch(workspaceID, query, open);
  const pick = (hit: SearchHit) => {
    onClose();
    onJumpToBlock(hit.block_id);
  };
  return (
    <Primitive.Root open={open} onOpenChange={onClose}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-50 animate-fade bg-overlay" />
        <DialogPanel
          aria-describedby={undefined}
          onKeyDown={(event) => followArrowKeys(event, 'button[data-hit]')}
          className="fixed inset-x-4 top-[15%] z-50 mx-auto flex max-h-[70vh] max-w-xl animate-appear flex-col rounded-md border bg-popover text-popover-foreground shadow-dialog outline-none"
        >
          <Primitive.Title className="sr-only">Search blocks</Primitive.Title>
          <div className="flex h-12 shrink-0 items-center gap-3 border-b px-4">
            <Search className="size-4 shrink-0 text-muted-foreground" />
            <input
              aria-label="Search blocks"
              value={query}
              onChange={(event) => setQuery(event.target.value)}
              onFocus={(event) => event.target.select()}
              placeholder="Search blocks semantically…"
              className="h-full min-w-0 flex-1 bg-transparent text-control outline-none placeholder:text-muted-foreground"
            />
          </div>
          <SearchResults {...search} query={query} onPick={pick} />
          <footer className="shrink-0 border-t px-4 py-2 text-muted-foreground text-xs">
            Semantic search · Esc to close
          </footer>
        </DialogPanel>
      </Primitive.Portal>
    </Primitive.Root>
  );
}

/**
 * Extends the result of the search hook so that the panel can spread it. The query is needed to
 * mark matches in the snippets and to tell an empty field from a search without hits.
 */
interface SearchResultsProps extends BlockSearch {
  query: string;
  onPick: (hit: SearchHit) => void;
}

/**
 * The order of the checks decides which message wins: an error hides even the hits that are still
 * there, and the list is drawn only when no message applies.
 */
function SearchResults({ loading, error, hits, query, onPick }: SearchResultsProps) {
  const isEmpty = hits.length === 0;
  if (error) return <Status isError>{error}</Status>;
  // The previous results stay until the next ones arrive.
  if (loading && isEmpty) return <Status>Searching…</Status>;
  // Spaces alone count as empty. This check comes before the one for no hits, since an untouched
  // panel would otherwise say that nothing matches. It also hides hits that remain from an earlier
  // query.
  if (query.trim() === '') {
    return <Status>Type a phrase to search. Matches are ranked by meaning, not just keywords.</Status>;
  }
  // Reached only with a real query and no search running, because loading without hits has already
  // returned above.
  if (isEmpty) return <Status>No matches.</Status>;
  // While a new search runs, the old hits stay clickable and `aria-busy` marks the list as
  // changing. The block id is the key, so a block may occur only once among the hits. Scores are
  // rounded to two places: 0.876 is shown as 0.88.
  return (
    <ul aria-busy={loading} className="min-h-0 flex-1 overflow-y-auto p-2">
      {hits.map((hit) => (
        <li key={hit.block_id}>
          <button
            type="button"
            data-hit
            onClick={() => onPick(hit)}
            className="focus-ring-inset w-full rounded-md px-2 py-1.5 text-left hover:bg-accent focus-visible:bg-accent"
          >
            <span className="flex items-center gap-2 text-muted-foreground text-xs">
              <span className="rounded-sm bg-secondary px-1 text-secondary-foreground uppercase">
                {hit.type}
              </span>
              <span className="tabular-nums">score {hit.score.toFixed(2)}</span>
            </span>
            <span className="mt-0.5 line-clamp-2 break-words">
              {highlight(hit.snippet, query).map(({ text, isMarked }, index) =>
                isMarked ? (
                  // biome-ignore lint/suspicious/noArrayIndexKey: pieces of one text
                  <mark key={index} className="rounded-sm bg-warning/25 text-inherit">
                    {text}
                  </mark>
                ) : (
                  text
                ),
              )}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * Screen readers announce an `alert` at once, but a `status` only when they are idle, so only
 * errors interrupt the user.
 */
function Status({ isError = false, children }: { isError?: boolean; children: string }) {
  return (
    <p
      role={isError ? 'alert' : 'status'}
      className={`px-4 py-6 text-center ${isError ? 'text-destructive' : 'text-muted-foreground'}`}
    >
      {children}
    </p>
  );
}
