// The "more" menu of a ticket.
import { Ellipsis, Trash2 } from 'lucide-react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Selecting the item calls onDelete at once, without asking for confirmation here, so a caller
 * that wants a question must ask it in onDelete. With asChild the IconButton itself becomes the
 * trigger, instead of a button nested in another button.
 */
export function TicketOverflowMenu({ onDelete }: { onDelete: () => void }) {
  const t = useTranslations('common');
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton label={t('more')} variant="outline">
          <Ellipsis />
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem variant="destructive" onSelect={onDelete}>
          <Trash2 />
          {t('delete')}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
