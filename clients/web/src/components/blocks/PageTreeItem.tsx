// A page in the tree, and the pages below it.

import { ChevronRight, FileText, Trash2 } from 'lucide-react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import type { PageTreeNode } from '@/lib/blocks/page-tree.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface PageTreeItemProps {
  node: PageTreeNode;
  depth: number;
  selectedId: string;
  onSelect: (pageId: string) => void;
  onDelete: (page: PageTreeNode) => void;
  /** The workspace's root stays. */
  rootId: string;
}

export function PageTreeItem(props: PageTreeItemProps) {
  const { node, depth, selectedId, onSelect, onDelete, rootId } = props;
  const t = useTranslations();
  const isSelected = node.id === selectedId;
  const row = (
    <button
      type="button"
      aria-current={isSelected ? 'page' : undefined}
      onClick={() => onSelect(node.id)}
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
  );
  return (
    <>
      {node.id === rootId ? (
        row
      ) : (
        <ContextMenu>
          <ContextMenuTrigger asChild>{row}</ContextMenuTrigger>
          <ContextMenuContent>
            <ContextMenuItem variant="destructive" onSelect={() => onDelete(node)}>
              <Trash2 />
              {t('blocks.sidebar.deletePage')}
            </ContextMenuItem>
          </ContextMenuContent>
        </ContextMenu>
      )}
      {node.children.map((child) => (
        <PageTreeItem key={child.id} {...props} node={child} depth={depth + 1} />
      ))}
    </>
  );
}
