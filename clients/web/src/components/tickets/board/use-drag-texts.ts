// What screen readers hear about dragging a card by keyboard.
import type { DndContextProps } from '@dnd-kit/core';
import { useMemo } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export function useDragTexts(): DndContextProps['accessibility'] {
  const t = useTranslations('tickets');
  // The object keeps its identity until the translations change, so renders during a drag pass the
  // same texts.
  return useMemo(
    () => ({
      screenReaderInstructions: { draggable: t('drag.help') },
      announcements: {
        onDragStart: ({ active }) => t('drag.picked', { ticket: active.id }),
        // Droppable ids are statuses, so this reads the column's name; outside the columns,
        // undefined announces nothing.
        onDragOver: ({ over }) => (over ? t(`status.${over.id}`) : undefined),
        onDragEnd: ({ active, over }) =>
          over
            ? t('drag.dropped', { ticket: active.id, column: t(`status.${over.id}`) })
            : t('drag.stays', { ticket: active.id }),
        // Worded like a drop outside the columns, since both leave the ticket where it was.
        onDragCancel: ({ active }) => t('drag.stays', { ticket: active.id }),
      },
    }),
    [t],
  );
}
