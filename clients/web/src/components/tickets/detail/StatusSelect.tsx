// A menu for the status of a ticket. It shows the old status until the service has saved the new one.
import { Check, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { statusConfig, statusOrder } from '../ticket-looks.ts';

/**
 * Lets the user pick a status and waits for `onChange` before the trigger is usable again. The
 * component never stores the chosen status: the label follows `value`, so a failed change needs no
 * rollback. Its one piece of state, `updating`, drives the spinner and blocks a second choice.
 */
export interface StatusSelectProps {
  value: string;
  /** Never rejects: the caller reports failures. */
  onChange: (status: string) => Promise<void>;
  disabled?: boolean;
}

export function StatusSelect({ value, onChange, disabled = false }: StatusSelectProps) {
  const t = useTranslations();
  const [updating, setUpdating] = useState(false);
  // A status without an entry borrows the look of `backlog`, but its label is still looked up
  // under its own name.
  const { icon: Icon, color } = statusConfig[value] ?? statusConfig.backlog!;
  const choose = async (status: string) => {
    // `aria-disabled` blocks no events by itself, so a choice made during an update has to be
    // dropped here.
    if (status === value || updating) return;
    setUpdating(true);
    // `finally` resets the spinner in either case but passes a rejection on. The menu item
    // discards this promise with `void`, so a rejection would go unhandled.
    await onChange(status).finally(() => setUpdating(false));
  };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={disabled}
        // `disabled` would take the focus away.
        aria-disabled={updating}
        className={cn(
          'focus-ring inline-flex h-6 cursor-default items-center gap-1.5 rounded-md px-2 font-medium text-xs hover:bg-accent disabled:opacity-70 aria-disabled:opacity-70',
          color,
        )}
      >
        {updating ? <Spinner size="sm" className="size-3.5" /> : <Icon className="size-3.5" />}
        {t(`tickets.status.${value}`)}
        <ChevronDown className="size-3" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-48">
        {statusOrder.map((status) => {
          const { icon: StatusIcon, color: statusColor } = statusConfig[status]!;
          const isCurrent = status === value;
          return (
            <DropdownMenuItem
              key={status}
              onSelect={() => void choose(status)}
              className={cn(isCurrent && 'bg-accent font-medium')}
            >
              <StatusIcon className={cn('size-4', statusColor)} />
              {t(`tickets.status.${status}`)}
              {isCurrent && <Check className="ml-auto" />}
            </DropdownMenuItem>
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
