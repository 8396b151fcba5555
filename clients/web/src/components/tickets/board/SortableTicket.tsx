// A card that can be dragged with the mouse, by touch or with the space bar. A click or Enter opens the ticket.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useDraggable } from '@dnd-kit/core';
import { memo, useLayoutEffect, useRef } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useBoard } from './board-context.ts';
import { KanbanTicketCard } from './KanbanTicketCard.tsx';

export const SortableTicket = memo(function SortableTicket({ ticket }: { ticket: CachedTicket }) {
  const { slug } = ticket;
  const board = useBoard();
  const { attributes, listeners, setNodeRef, isDragging } = useDraggable({ id: slug });
  const card = useRef<HTMLDivElement>(null);

  // A card that moves to another column is mounted again there, and gets the focus back.
  const { focusOnMove } = board;
  useLayoutEffect(() => {
    const element = card.current;
    if (focusOnMove.current === slug) {
      focusOnMove.current = undefined;
      // The board scrolls only for keyboard users: with the mouse, the user may already be dragging the next card.
      element?.focus({ preventScroll: true });
      if (element?.matches(':focus-visible')) {
        element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
      }
    }
    return () => {
      if (element?.contains(document.activeElement)) focusOnMove.current = slug;
    };
  }, [slug, focusOnMove]);

  return (
    // biome-ignore lint/a11y/useSemanticElements: the card holds a link, which a button may not
    <div
      {...attributes}
      {...listeners}
      role="group"
      ref={(element) => {
        card.current = element;
        setNodeRef(element);
      }}
      id={`ticket-${slug}`}
      aria-label={`${slug} ${ticket.title}`}
      data-ticket={slug}
      onClick={() => board.onTicketClick(ticket)}
      onKeyDown={(event) => {
        if (event.key === 'Enter' && !isDragging && event.target === event.currentTarget) {
          event.preventDefault();
          board.onTicketClick(ticket);
        } else {
          listeners?.onKeyDown?.(event);
        }
      }}
      onFocus={() => board.onFocusTicket(slug)}
      onPointerEnter={() => board.prefetchOnHover(slug)}
      onPointerLeave={board.cancelPrefetch}
      className={cn(
        'focus-ring cursor-grab touch-manipulation rounded-md hover:[&>div]:border-input',
        isDragging && 'scale-[0.97] opacity-40',
      )}
    >
      <KanbanTicketCard
        ticket={ticket}
        showStatus={false}
        showRepository={false}
        busy={board.movingSlugs.has(slug)}
        selected={board.selectedSlug === slug}
      />
    </div>
  );
});
