// The comments on one block, beside it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { SendHorizontal, X } from 'lucide-react';
import { Popover } from 'radix-ui';
import {
  type FormEvent,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react';
import { ConversationList, type ConversationListHandle } from '@/components/ui/ConversationList.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useReturnFocus } from '@/components/ui/return-focus.ts';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { useOfferCopyIfRemoved } from '@/lib/blocks/offer-copy.ts';
import { readBlock, readRef } from '@/lib/blocks/read-blocks.ts';
import { readComments, useBlock, useBlockRef, useComments } from '@/lib/blocks/use-blocks.ts';
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { changeDraft, dropArrivedFrom, sendFromDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { BLOCK_FIELD } from './block-fields.ts';
import { commentCount } from './comment-count.ts';

/**
 * Used both as the style's width and in the calculation of the place, so it has to stay a plain
 * number of pixels.
 */
const WIDTH = 300;
/** The author and the time, and two lines of text. */
const ROW_HEIGHT = 68;
const GAP = 8;

/**
 * To the right of the block, or over its right edge where the window has no room. It stays with the block while the
 * page scrolls.
 */
function besideBlock(block: RefObject<HTMLElement | null>) {
  // Shaped like a ref, because `virtualRef` expects one. Both members read `block.current` at each
  // call, so a block that is drawn anew is still found.
  return {
    current: {
      // A rectangle alone has no place in the page. Through this element the positioning library
      // behind Radix finds the scrolling containers that it has to watch.
      get contextElement() {
        return block.current ?? undefined;
      },
      getBoundingClientRect() {
        const { left, top, right, height } = block.current?.getBoundingClientRect() ?? new DOMRect();
        // In a window 1000 pixels wide the limit is 1000 - 300 - 24 = 676. A block from 100 to 900
        // is reported as 100 to 676, so the thread covers 684 to 984. For a block that starts at
        // 700, `left` moves to 676 too and the width is 0, not negative.
        const end = Math.min(right, window.innerWidth - WIDTH - 3 * GAP);
        return new DOMRect(Math.min(left, end), top, Math.max(0, end - left), height);
      },
    },
  };
}

/**
 * The popover is rendered with a fixed `open` and no `onOpenChange`, so a click outside doesn't
 * close it. It goes away when this id is reset and `BlockChrome` stops rendering the thread.
 */
const closeThread = () => useBlockstoreStore.getState().actions.setActiveCommentBlockID(null);
/**
 * React events bubble through the component tree, even out of a portal, so they would otherwise
 * arrive at the components around the block.
 */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

export interface BlockCommentsPopoverProps {
  block: Block;
  anchor: RefObject<HTMLElement | null>;
  /**
   * False for a thread that comes back together with its page.
   */
  takesFocus: boolean;
}

export function BlockCommentsPopover({ block, anchor, takesFocus }: BlockCommentsPopoverProps) {
  const refIds = useComments(block.id);
  // Created once, so that a render doesn't hand the popover a new anchor.
  const [place] = useState(() => besideBlock(anchor));
  const list = useRef<ConversationListHandle>(null);
  return (
    <Popover.Root open>
      <Popover.Anchor virtualRef={place} />
      <Popover.Portal>
        <Thread anchor={anchor} takesFocus={takesFocus}>
          <header className="flex items-center justify-between border-b py-1 pr-1 pl-3">
            <h2 className="font-medium text-sm">
              {refIds.length === 0 ? 'Start a thread' : commentCount(refIds.length)}
            </h2>
            <IconButton label="Close comments" onClick={closeThread}>
              <X />
            </IconButton>
          </header>
          {refIds.length === 0 ? (
            <p className="p-3 text-muted-foreground">No comments yet.</p>
          ) : (
            <ConversationList
              ref={list}
              label="Comments"
              items={refIds}
              keyOf={ownKey}
              row={commentRow}
              rowHeight={ROW_HEIGHT}
              className="min-h-0 flex-1 py-1.5"
            />
          )}
          <Composer block={block} onSend={() => list.current?.scrollToEnd()} />
        </Thread>
      </Popover.Portal>
    </Popover.Root>
  );
}

function focusComposer(event: Event): void {
  // Radix would otherwise focus the first control, which is the close button. `preventScroll`
  // keeps the page from jumping to the field.
  event.preventDefault();
  (event.currentTarget as HTMLElement).querySelector('textarea')?.focus({ preventScroll: true });
}

/**
 * Cancels the focus change of Radix and sets none, so the user's focus stays where it is.
 */
const keepFocus = (event: Event) => event.preventDefault();

interface ThreadProps extends Pick<BlockCommentsPopoverProps, 'anchor' | 'takesFocus'> {
  children: ReactNode;
}

/** Clicks inside the thread don't reach the page's own handlers. */
function Thread({ anchor, takesFocus, children }: ThreadProps) {
  const { onBlur, onCloseAutoFocus } = useReturnFocus();
  // Read at the first render, because the focus may move into the thread right after it. True if
  // the thread was opened with the block's own toolbar button, for example.
  const [wasOpenedFromBlock] = useState(() => anchor.current?.contains(document.activeElement));
  const returnFocus = (event: Event) => {
    // The hook has the first try. Only if the focus is then on nothing, which browsers report as
    // `body`, does the block's field get it.
    onCloseAutoFocus(event);
    // The toolbar's button is unmounted when the thread covers the block, so the focus can't return to it.
    if (!wasOpenedFromBlock || document.activeElement !== document.body) return;
    anchor.current?.querySelector<HTMLElement>(`[${BLOCK_FIELD}]`)?.focus();
  };
  return (
    <Popover.Content
      onBlur={onBlur}
      onCloseAutoFocus={returnFocus}
      aria-label="Block comments"
      side="right"
      align="start"
      sideOffset={GAP}
      collisionPadding={GAP}
      onOpenAutoFocus={takesFocus ? focusComposer : keepFocus}
      onEscapeKeyDown={closeThread}
      onClick={stopPropagation}
      onMouseDown={stopPropagation}
      onContextMenu={stopPropagation}
      style={{ width: WIDTH }}
      className="z-40 flex max-h-[420px] flex-col rounded-md border bg-popover text-popover-foreground shadow-popover outline-none"
    >
      {children}
    </Popover.Content>
  );
}

const ownKey = (refId: number) => refId;
const commentRow = (refId: number) => <CommentItem refId={refId} />;

function CommentItem({ refId }: { refId: number }) {
  // The list holds ids of refs, and the comment itself is the block at the ref's `from_id`. If
  // that block isn't found, the row stays empty.
  const comment = useBlock(useBlockRef(refId)?.from_id);
  if (!comment) return null;
  const { created_by, created_at, data } = comment;
  return (
    <article className="px-3 py-1.5">
      <p className="flex flex-wrap gap-x-2 text-muted-foreground text-xs">
        <span className="font-medium">user #{created_by}</span>
        {created_at && <time dateTime={created_at}>{new Date(created_at).toLocaleString()}</time>}
      </p>
      <p className="whitespace-pre-wrap break-words">{typeof data.text === 'string' ? data.text : ''}</p>
    </article>
  );
}

/** A comment's position among the block's comments is its id. Comments that are still being sent are included. */
function ownComments(blockId: string): ArrivedMessage[] {
  const userId = readCurrentUser()?.id;
  // Positions are counted before the filter: if the second of three comments is another user's,
  // the result has the ids 1 and 3.
  return readComments(blockId).flatMap((refId, index) => {
    const comment = readBlock(readRef(refId)?.from_id ?? '');
    const text = comment?.data.text;
    // Without a signed-in user, a comment that isn't found would also pass the first test, as both
    // sides are undefined. The test of the text keeps it out.
    return comment?.created_by === userId && typeof text === 'string' ? { id: index + 1, text } : [];
  });
}

function Composer({ block, onSend }: { block: Block; onSend: () => void }) {
  const dispatcher = useBlockstoreDispatch(block.workspace_id);
  // The draft is kept when the thread closes.
  const place = useDraftKey('block-comments', block.id);
  const draft = useDraft(place);
  const { text } = draft;
  const field = useRef<HTMLTextAreaElement>(null);
  useOfferCopyIfRemoved(block.id, text);
  // The effect below depends on this function. A new one at each render would run the effect at
  // every key that is typed.
  const readArrived = useCallback(() => ownComments(block.id), [block.id]);
  const refIds = useComments(block.id);
  // The comment also waits on the disk as an edit of the page. If the window closed before its reply, the draft still
  // holds the text and is dropped here.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new comment may be the one of the draft
  useEffect(() => void dropArrivedFrom(place, readArrived), [place, readArrived, refIds]);
  const send = async (event: FormEvent) => {
    event.preventDefault();
    // The same test disables the button: spaces and line breaks alone are no comment.
    if (text.trim() === '') return;
    // Not awaited yet, so that scrolling and focus don't wait for the service. `after` is counted
    // before the comment is created: with three comments it is 3, and one appended next gets the
    // id 4 in `ownComments`.
    const sending = sendFromDraft(
      place,
      { text: text.trim(), after: readComments(block.id).length },
      async () => {
        // A refused comment is reported by `dispatchOps`.
        await dispatcher.createCommentOn(block.id, text.trim());
        return undefined;
      },
      readArrived,
    );
    // Before the first comment there is no list, and this does nothing.
    onSend();
    // A click on the button has taken the focus from the field, where the user may write on.
    field.current?.focus();
    // The form ignores the returned promise, so a failure would otherwise end as an unhandled
    // rejection.
    await sending.catch(() => {});
  };
  return (
    <form onSubmit={send} className="flex items-end gap-1 border-t p-2">
      <Textarea
        ref={field}
        rows={2}
        aria-label="Comment"
        placeholder="Write a comment…"
        value={text}
        onChange={(event) => changeDraft(place, { text: event.target.value }, draft)}
        className="resize-none"
      />
      <IconButton type="submit" label="Post comment" disabled={text.trim() === ''}>
        <SendHorizontal />
      </IconButton>
    </form>
  );
}
