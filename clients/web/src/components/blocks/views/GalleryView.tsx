// The gallery layout: cards with a picture.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { Image } from 'lucide-react';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import { WebLink } from '@/components/ui/WebLink.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { FirstItems } from './FirstItems.tsx';
import { nameOfItem } from './item-name.ts';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/**
 * Draws the items as a grid of cards that ends with a button for adding a block of the view's
 * source type. The id of the added block is kept in `added` and used twice: `FirstItems` renders
 * that item even if it lies beyond the first page, and its card takes the focus. Cards are
 * memoised, so setting `added` renders again only those whose `isNew` changes.
 */
export function GalleryView({ block, view, items }: LayoutProps) {
  const { addChild } = useBlockEdits(block);
  const { sourceType } = view;
  const [added, setAdded] = useState<string>();
  return (
    <ViewFrame view={view} layout="gallery" items={items}>
      <FirstItems items={items} added={added}>
        {(shown) => (
          <div className="grid grid-cols-[repeat(auto-fill,minmax(10rem,1fr))] gap-3">
            {shown.map((item) => (
              <GalleryCard key={item.id} item={item} isNew={item.id === added} />
            ))}
            <button
              type="button"
              onClick={() => setAdded(addChild(sourceType, { title: '' }))}
              className="focus-ring min-h-32 rounded-md border border-dashed p-2 text-muted-foreground text-xs hover:bg-accent hover:text-foreground"
            >
              + Add {sourceType}
            </button>
          </div>
        )}
      </FirstItems>
    </ViewFrame>
  );
}

/** A new card takes the focus: it has no picture or name yet, so only the focus ring shows where it is. */
const GalleryCard = memo(function GalleryCard({ item, isNew }: { item: Block; isNew: boolean }) {
  // The article can be focused from code only because of its `tabIndex` of -1, which also keeps it
  // out of the tab order.
  const card = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    // Depends on `isNew` and not just on mounting, so the focus is set whether the card appears
    // before or after `added` is known.
    if (isNew) card.current?.focus();
  }, [isNew]);
  // A stored file is drawn as a picture. Another address becomes a link labelled with its host, or
  // with the whole text if no host can be parsed. Without a cover the area stays blank.
  const cover = textField(item, 'cover_url');
  // The empty title of a card that was just added counts as set, so the card shows no name rather
  // than the start of its id.
  const name = nameOfItem(item, ['title', 'name']);
  return (
    <article
      ref={card}
      tabIndex={-1}
      className="focus-ring min-w-0 focus:outline-solid overflow-hidden rounded-md border"
    >
      <div className="h-24 border-b bg-muted">
        {isStoredFile(cover) ? (
          <img src={cover} alt="" loading="lazy" className="size-full object-cover" />
        ) : (
          cover && (
            <WebLink
              address={cover}
              title={cover}
              className="flex size-full items-center justify-center gap-1 px-2 text-muted-foreground text-xs -outline-offset-2 hover:text-foreground"
            >
              <Image className="size-4 shrink-0" />
              <span className="truncate">{URL.parse(cover)?.host || cover}</span>
            </WebLink>
          )
        )}
      </div>
      <p title={name} className="h-8 truncate px-2 leading-8">
        {name}
      </p>
    </article>
  );
});
