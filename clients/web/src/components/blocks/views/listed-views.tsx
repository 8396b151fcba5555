// Views that show their blocks one below the other, each as it looks on its own page.

import { BlockNotice } from '../BlockNotice.tsx';
import { BlockRenderer } from '../BlockRenderer.tsx';
import { FirstItems } from './FirstItems.tsx';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/** Pages among them are links: whole ones would be more than anybody asked for. */
function ListedBlocks({ items }: Pick<LayoutProps, 'items'>) {
  return (
    <FirstItems items={items}>
      {(shown) => shown.map(({ id }) => <BlockRenderer key={id} id={id} depth={1} />)}
    </FirstItems>
  );
}

/** Also for layouts that this version doesn't know. */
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

/** Below each block stand its own. */
export function TreeView({ view, items }: LayoutProps) {
  return (
    <ViewFrame view={view} layout="tree" items={items}>
      <div className="border-l pl-5">
        <ListedBlocks items={items} />
      </div>
    </ViewFrame>
  );
}
