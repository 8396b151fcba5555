// The side panel of the pages: search, the tree of pages, record types and triggers.

import { Plus, Search, Trash2 } from 'lucide-react';
import { type ComponentProps, type ReactNode, type Ref, useRef, useState } from 'react';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/components/ui/AlertDialog.tsx';
import { buttonLook } from '@/components/ui/button-look.ts';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { fieldLook } from '@/components/ui/Input.tsx';
import { Kbd } from '@/components/ui/Kbd.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { useOpenPage, useSelectPage } from '@/lib/blocks/page-query.ts';
import { colorForType, type PageTreeNode } from '@/lib/blocks/page-tree.ts';
import { useWorkspace } from '@/lib/blocks/use-blocks.ts';
import { useWorkspaceOutline } from '@/lib/blocks/workspace-outline.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { isMac } from '@/lib/window/is-mac.ts';
import { PageTreeItem } from './PageTreeItem.tsx';
import { useLoadedPage } from './use-loaded-page.ts';

/** `BlocksPage` listens for this shortcut. */
const openSearch = () => {
  // Exactly one modifier is set: Meta on a Mac, Ctrl elsewhere. The event is dispatched on
  // `window` itself, so a listener on `document` or on an element doesn't hear it.
  window.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'k', metaKey: isMac(), ctrlKey: !isMac(), cancelable: true }),
  );
};

export default function BlocksSidebar({ className }: { className?: string }) {
  const t = useTranslations();
  const workspaceId = useBlockstoreStore((state) => state.activeWorkspaceId);
  // The selector returns a boolean, so a change from one failure to another doesn't draw the
  // sidebar again.
  const hasFailed = useBlockstoreStore((state) => state.workspaceFailure !== null);
  const rootId = useWorkspace(workspaceId)?.root_block_id;
  const outline = useWorkspaceOutline(workspaceId);
  // Hooks can't be skipped while the root is unknown, so an empty string stands in. The result
  // isn't used then, because the component returns early below.
  const selectedId = useOpenPage(rootId ?? '');
  const selectPage = useSelectPage();
  const dispatcher = useBlockstoreDispatch(workspaceId ?? '');
  // The page that waits for confirmation. The context menu only sets this; the page is removed
  // when the dialog confirms, and null keeps the dialog shut.
  const [leaving, setLeaving] = useState<PageTreeNode | null>(null);

  // This check has to follow all hooks, since React needs the same hooks in every render. Below it
  // the ids are known strings, which `addPage` and `PageTree` rely on.
  if (!workspaceId || !outline || !rootId) {
    // The page shows the reason and a button to try again.
    const text = hasFailed ? t('blockstore.loadFailed') : 'Loading workspace…';
    return <p className="p-4 text-muted-foreground">{text}</p>;
  }

  const addPage = () => {
    // The id is made here and not by the insertion, so the page can be focused and selected at
    // once, without waiting for the insertion to finish.
    const id = crypto.randomUUID();
    inBackground(dispatcher.insertChild(rootId, 'page', { title: 'Untitled' }, { text: 'Untitled', id }));
    // The focus is requested before the page is selected, so that the request has been made by the
    // time the new page is drawn.
    useBlockstoreStore.getState().actions.requestFocus(id);
    selectPage(id);
  };
  const deletePage = (page: PageTreeNode) => inBackground(dispatcher.removeBlock(page.id));

  // The outline can exist while `outline.pages` is still undefined. The tree then shows its
  // loading or error state, and both "No types yet" and the line about triggers are held back, as
  // their numbers would mislead.
  return (
    <div className={cn('flex h-full flex-col overflow-y-auto px-2 pb-2', className)}>
      <button
        type="button"
        onClick={openSearch}
        className={cn(
          fieldLook,
          'my-2 flex h-8 shrink-0 items-center gap-2 px-2 text-muted-foreground text-sm',
        )}
      >
        <Search className="size-4" />
        <span className="truncate">Search blocks · semantic</span>
        <Kbd shortcut="mod+k" className="ml-auto" />
      </button>

      <PageTree
        workspaceId={workspaceId}
        pages={outline.pages}
        selectedId={selectedId}
        rootId={rootId}
        onSelect={selectPage}
        onDelete={setLeaving}
        onAdd={addPage}
      />

      <SectionHeader title="Indicator types" />
      {outline.pages && outline.types.length === 0 && <Empty>No types yet</Empty>}
      {outline.types.map(({ key, count }) => (
        <div key={key} className="flex h-7 shrink-0 items-center gap-2 px-2">
          <span className="size-2.5 shrink-0 rounded-sm" style={{ background: colorForType(key) }} />
          <span className="truncate">{key}</span>
          <span className="ml-auto text-muted-foreground text-xs tabular-nums">{count}</span>
        </div>
      ))}

      {outline.pages && (
        <p className="mt-auto px-2 pt-4 text-muted-foreground text-xs">
          Triggers · {outline.triggers} active
        </p>
      )}
      <DeletePageDialog page={leaving} onClose={() => setLeaving(null)} onConfirm={deletePage} />
    </div>
  );
}

/**
 * The remaining props, such as `selectedId` and `onSelect`, are passed to each row unchanged. The
 * three omitted ones are supplied by `PageTree` itself.
 */
interface PageTreeProps extends Omit<ComponentProps<typeof PageTreeItem>, 'node' | 'depth' | 'onAskMenu'> {
  workspaceId: string;
  /**
   * Undefined means not known yet and shows a skeleton or an error; an empty list shows "No pages
   * yet".
   */
  pages: readonly PageTreeNode[] | undefined;
  /** The workspace's root can't be deleted. */
  rootId: string;
  /**
   * Called from the context menu. The sidebar answers by opening the dialog, not by deleting at
   * once.
   */
  onDelete: (page: PageTreeNode) => void;
  onAdd: () => void;
}

function PageTree({ workspaceId, pages, rootId, onDelete, onAdd, ...rest }: PageTreeProps) {
  const t = useTranslations();
  // The error counts only while `pages` is undefined, so a list that is already there isn't
  // replaced by a failed load.
  const { error, retry } = useLoadedPage(workspaceId, rootId);
  const tree = useRef<HTMLDivElement>(null);
  // Takes the focus when no row is left.
  const add = useRef<HTMLButtonElement>(null);
  /** The page whose context menu is open. All pages share one menu, since each menu would listen to every key. */
  const asked = useRef<PageTreeNode>(undefined);
  /** Which row was focused last. */
  const place = useRef(0);
  // Reads the buttons from the DOM at each call, in document order, so positions match what is
  // drawn at that moment. Example for the fallback below: the last of three rows, position 2, had
  // the focus and is deleted. Position 2 is now empty, so `at(-1)` gives the row at position 1.
  const rows = () => [...(tree.current?.querySelectorAll<HTMLElement>('button') ?? [])];
  // Deleting a page removes the row that had the focus. The next one takes its place.
  useKeptFocus(tree, () => rows()[place.current] ?? rows().at(-1) ?? add.current);
  // A right click passes three handlers in a fixed order: the capture handler forgets the previous
  // page, the row notes its own through `onAskMenu`, and the bubbling handler decides whether the
  // menu may open.
  return (
    <>
      <SectionHeader title="Pages" onAdd={onAdd} addRef={add} />
      <ContextMenu>
        <ContextMenuTrigger
          asChild
          onContextMenuCapture={() => {
            // Without this reset, a right click beside the rows would still find the page of the
            // previous click, and the menu would offer to delete that one.
            asked.current = undefined;
          }}
          onContextMenu={(event) => {
            // True beside the rows, where no page was noted, and on the root. Cancelling the event
            // keeps the browser's own menu shut as well.
            if (!asked.current || asked.current.id === rootId) event.preventDefault();
          }}
        >
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it only notes which row has the focus */}
          <div
            ref={tree}
            onFocus={({ target }: { target: HTMLElement }) => {
              // React's focus events bubble, so one handler serves all rows. If the target isn't a
              // button the position is -1, which matches no row, and the fallback picks the last
              // one.
              place.current = rows().indexOf(target);
            }}
            className="shrink-0"
          >
            {!pages &&
              (error ? (
                <ErrorState
                  size="compact"
                  title={t('blockstore.loadFailed')}
                  description={error}
                  onRetry={retry}
                />
              ) : (
                <SkeletonRows withIcon rowClassName="h-7" />
              ))}
            {pages?.length === 0 && <Empty>No pages yet</Empty>}
            {pages?.map((node) => (
              <PageTreeItem
                key={node.id}
                node={node}
                depth={0}
                onAskMenu={(page) => {
                  // A ref and not state, because the bubbling handler reads it during the same
                  // event, before React could render a new state. It also spares the tree a
                  // render.
                  asked.current = page;
                }}
                {...rest}
              />
            ))}
          </div>
        </ContextMenuTrigger>
        <ContextMenuContent>
          <ContextMenuItem variant="destructive" onSelect={() => asked.current && onDelete(asked.current)}>
            <Trash2 />
            {t('blocks.sidebar.deletePage')}
          </ContextMenuItem>
        </ContextMenuContent>
      </ContextMenu>
    </>
  );
}

interface SectionHeaderProps {
  title: string;
  /**
   * Without it the button is still drawn but disabled, as for the indicator types.
   */
  onAdd?: () => void;
  /**
   * Lets `PageTree` move the focus to the button when the tree has no rows.
   */
  addRef?: Ref<HTMLButtonElement>;
}

function SectionHeader({ title, onAdd, addRef }: SectionHeaderProps) {
  return (
    <div className="flex h-8 shrink-0 items-center justify-between pt-1 pl-2">
      <h2 className="font-medium text-muted-foreground text-xs uppercase">{title}</h2>
      <IconButton
        ref={addRef}
        label={`Add ${title.toLowerCase()}`}
        disabled={!onAdd}
        onClick={onAdd}
        className="size-6"
      >
        <Plus />
      </IconButton>
    </div>
  );
}

function Empty({ children }: { children: ReactNode }) {
  return <p className="px-2 py-1 text-muted-foreground text-xs">{children}</p>;
}

interface DeletePageDialogProps {
  /**
   * Both opens the dialog and supplies the title in its text.
   */
  page: PageTreeNode | null;
  onClose: () => void;
  onConfirm: (page: PageTreeNode) => void;
}

/**
 * The dialog opens only through `page`, so any change it reports is a request to close, and
 * `onClose` can ignore the value it is given. The texts are built even while it is shut, hence the
 * fallback for a missing page.
 */
function DeletePageDialog({ page, onClose, onConfirm }: DeletePageDialogProps) {
  const t = useTranslations();
  return (
    <AlertDialog open={page !== null} onOpenChange={onClose}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t('blocks.sidebar.deletePageTitle')}</AlertDialogTitle>
          <AlertDialogDescription>
            {t('blocks.sidebar.deletePageDesc', { title: page?.title ?? '' })}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t('common.cancel')}</AlertDialogCancel>
          <AlertDialogAction
            className={buttonLook({ variant: 'destructive' })}
            onClick={() => page && onConfirm(page)}
          >
            {t('common.delete')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
