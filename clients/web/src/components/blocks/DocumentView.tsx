// One page: its blocks, the menu that adds blocks, and the bar for selected blocks.

import { Plus } from 'lucide-react';
import { useMemo, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { TextPrompt } from '@/components/ui/text-prompt.tsx';
import { buildAddOptions } from '@/lib/blocks/add-options.ts';
import { useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { useBlockTypeSpecs } from '@/lib/blocks/use-record-types.ts';
import { BlockRenderer } from './BlockRenderer.tsx';
import { BlockSurface } from './BlockSurface.tsx';
import { SelectionActionBar } from './SelectionActionBar.tsx';
import { SlashMenu } from './SlashMenu.tsx';
import { useEndKey } from './use-end-key.ts';
import { useLoadedPage } from './use-loaded-page.ts';
import './block-renderers.ts';

/** Margins for the handles and toolbars beside the blocks. On a narrow page there is no room for toolbars. */
const PAGE = cn(
  'mx-auto max-w-[860px] [--page-end:112px] [--page-start:48px] pr-(--page-end) pl-(--page-start)',
  '@max-[600px]/page:[--page-end:20px] @max-[600px]/page:[--page-start:28px]',
);

export interface DocumentViewProps {
  workspaceID: string;
  /** The open page, which may be any page of the workspace. */
  rootBlockID: string;
  /**
   * The caller holds this state. The button and the menu only ask for a change through
   * `onMenuOpenChange`.
   */
  menuOpen: boolean;
  onMenuOpenChange: (open: boolean) => void;
}

export function DocumentView({ workspaceID, rootBlockID, menuOpen, onMenuOpenChange }: DocumentViewProps) {
  // `isLoaded` is checked first, so a page that has been loaded stays visible even if an error is
  // reported. The skeleton appears only when there is neither a page nor an error.
  const { isLoaded, error, retry } = useLoadedPage(workspaceID, rootBlockID);
  // The scrolling element. It stays mounted while its content changes between skeleton, error and
  // page, so `useEndKey` keeps the same element.
  const area = useRef<HTMLDivElement>(null);
  useEndKey(area);
  // The selection bar and the text prompt are siblings of the scrolling element, so they don't
  // scroll away with the blocks and are present in all three states.
  return (
    <div className="relative min-h-0 flex-1">
      <div ref={area} className="@container/page h-full overflow-y-auto">
        {isLoaded ? (
          <BlockSurface className={cn(PAGE, 'min-h-full pb-[40vh]')}>
            <BlockRenderer id={rootBlockID} />
            <AddBlock {...{ workspaceID, rootBlockID, menuOpen, onMenuOpenChange }} />
          </BlockSurface>
        ) : error ? (
          <ErrorState
            title="This page could not be loaded."
            description={error}
            onRetry={retry}
            retryLabel="Retry"
          />
        ) : (
          <div role="status" aria-label="Loading workspace…" className={cn(PAGE, 'pt-8')}>
            <SkeletonRows />
          </div>
        )}
      </div>
      <SelectionActionBar workspaceID={workspaceID} />
      <TextPrompt />
    </div>
  );
}

/**
 * Sits inside the surface but outside the root block, so it follows the last block of the page and
 * shares its margins.
 */
function AddBlock({ workspaceID, rootBlockID, menuOpen, onMenuOpenChange }: DocumentViewProps) {
  const dispatch = useBlockstoreDispatch(workspaceID);
  const dynamicSpecs = useBlockTypeSpecs(workspaceID);
  // Opening or closing the menu draws this component again. The memo keeps the same list of
  // options as long as the dispatcher, the page and the record types are unchanged.
  const options = useMemo(
    () => buildAddOptions({ dispatch, rootBlockID, dynamicSpecs }),
    [dispatch, rootBlockID, dynamicSpecs],
  );
  // The wrapper is positioned, so the menu can hang from its lower edge. The button keeps its
  // `mousedown` to itself: if a listener further up closed the menu on that event, the click that
  // follows would find `menuOpen` false and open it again.
  return (
    <div className="relative mt-4 inline-block">
      <Button
        type="button"
        variant="outline"
        size="sm"
        aria-expanded={menuOpen}
        onMouseDown={(event) => event.stopPropagation()}
        onClick={() => onMenuOpenChange(!menuOpen)}
      >
        <Plus />
        Add block
      </Button>
      <SlashMenu
        open={menuOpen}
        options={options}
        onClose={() => onMenuOpenChange(false)}
        anchorClassName="top-full left-0 mt-1"
      />
    </div>
  );
}
