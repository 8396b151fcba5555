// A page in the tree, with its subpages.

import { ChevronRight, FileText } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import type { PageTreeNode } from '@/lib/blocks/page-tree.ts';

/**
 * Draws the row of one page and then, by calling itself, the rows of its children. All rows end up
 * as siblings in fragments, so the tree shows only in the indentation, while the selected id and
 * the callbacks pass unchanged to every level.
 */
export interface PageTreeItemProps {
  node: PageTreeNode;
  /**
   * Sets the left padding to 8 + 12 × depth pixels: 8 at depth 0, 32 at depth 2.
   */
  depth: number;
  selectedId: string;
  onSelect: (pageId: string) => void;
  /** Called before the context menu opens. */
  onAskMenu: (page: PageTreeNode) => void;
}

/**
 * For a child, `node` and `depth` must come after the spread props to replace the parent's values;
 * otherwise the item would render itself without end.
 */
export function PageTreeItem(props: PageTreeItemProps) {
  const { node, depth, selectedId, onSelect, onAskMenu } = props;
  const isSelected = node.id === selectedId;
  return (
    <>
      <button
        type="button"
        aria-current={isSelected ? 'page' : undefined}
        onClick={() => onSelect(node.id)}
        onContextMenu={() => onAskMenu(node)}
        style={{ paddingLeft: 8 + 12 * depth }}
        className={cn(rowLook, 'h-7 w-full gap-1', isSelected && chosenRowLook)}
      >
        <ChevronRight className="size-3" />
        <span className="flex size-5 shrink-0 items-center justify-center">
          {node.icon ?? <FileText className="size-4 text-muted-foreground" />}
        </span>
        <span className="truncate" title={node.title}>
          {node.title}
        </span>
      </button>
      {node.children.map((child) => (
        <PageTreeItem key={child.id} {...props} node={child} depth={depth + 1} />
      ))}
    </>
  );
}
