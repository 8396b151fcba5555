// The list and tree layouts, which draw each block as on its own page.

import { BlockNotice } from '../BlockNotice.tsx';
import { BlockRenderer } from '../BlockRenderer.tsx';
import { FirstItems } from './FirstItems.tsx';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/** Pages are drawn as links. */
function ListedBlocks({ items }: Pick<LayoutProps, 'items'>) {
  return (
    <FirstItems items={items}>
      {(shown) => shown.map(({ id }) => <BlockRenderer key={id} id={id} depth={1} />)}
    </FirstItems>
  );
}

/** Also used for layouts that this version doesn't know. */
export function ViewListFallback({ view, items }: LayoutProps) {
  return (
    <ViewFrame view={view} layout="list" items={items} hasSummary={false}>
      {items.length > 0 ? (
        <ListedBlocks items={items} />
      ) : (
        <BlockNotice>
          No <code className="font-mono">{view.sourceType}</code> blocks match this view.
        </BlockNotice>
      )}
    </ViewFrame>
  );
}

/** Each block is drawn with its children. */
export function TreeView({ view, items }: LayoutProps) {
  return (
    <ViewFrame view={view} layout="tree" items={items}>
      <div className="border-l pl-5">
        <ListedBlocks items={items} />
      </div>
    </ViewFrame>
  );
}
