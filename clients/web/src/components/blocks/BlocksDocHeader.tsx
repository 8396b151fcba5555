// The header of the open page: breadcrumb, title and the button that adds a block.

import { Plus } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { PageHeading } from '@/components/ui/PageHeading.tsx';
import type { PageDisplay } from '@/lib/blocks/block-texts.ts';

export interface BlocksDocHeaderProps {
  root: PageDisplay;
  /** With an empty title until the page is loaded. */
  current: PageDisplay;
  /**
   * Selects the form of the breadcrumb. At the root its label is plain text, since there is
   * nowhere to go; on another page it is a button, followed by the title of `current`. Pages
   * between the two are not shown.
   */
  isRoot: boolean;
  onAddBlock: () => void;
  onNavigateRoot: () => void;
}

/**
 * While `current.title` is empty, the heading holds a non-breaking space, so its line keeps its
 * height and the header doesn't jump when the title arrives.
 */
export function BlocksDocHeader({ root, current, isRoot, onAddBlock, onNavigateRoot }: BlocksDocHeaderProps) {
  // The filter drops a missing icon or an empty title, so no stray space is left: '🏠' and 'Home'
  // give '🏠 Home', and without an icon the label is 'Home'.
  const rootLabel = [root.icon, root.title].filter(Boolean).join(' ');
  return (
    <header className="flex shrink-0 items-end gap-4 border-b px-4 py-2">
      <div className="min-w-0 flex-1">
        <nav aria-label="Breadcrumb" className="flex gap-1.5 text-muted-foreground text-xs">
          <span>Pages</span>
          <span aria-hidden>›</span>
          {isRoot ? (
            <span className="truncate font-medium text-foreground">{rootLabel}</span>
          ) : (
            <>
              <button
                type="button"
                onClick={onNavigateRoot}
                className="focus-ring truncate rounded-sm hover:text-foreground hover:underline"
              >
                {rootLabel}
              </button>
              <span aria-hidden>›</span>
              <span className="truncate font-medium text-foreground">{current.title}</span>
            </>
          )}
        </nav>
        <PageHeading className="mt-0.5 truncate font-semibold text-base">
          {current.title ? `${current.icon ?? '📖'} ${current.title}` : '\u00a0'}
        </PageHeading>
      </div>
      <Button type="button" size="sm" onClick={onAddBlock}>
        <Plus />
        Block
      </Button>
    </header>
  );
}
