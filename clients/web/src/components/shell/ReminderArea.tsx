// The reminders in the activity bar, one row each.
import { CircleArrowUp, Info, type LucideIcon, RefreshCw, X } from 'lucide-react';
import { useShallow } from 'zustand/react/shallow';
import { AnnouncedText } from '@/components/ui/Announcer.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { keepFocus } from '@/components/ui/keep-focus.ts';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import {
  type Reminder,
  type ReminderTone,
  useReminderStore,
  visibleReminders,
} from '@/lib/reminders/reminder-store.ts';

/**
 * The Record type demands an entry for each tone, so a tone added to ReminderTone doesn't compile
 * until it has an icon and a look here.
 */
const TONES: Record<ReminderTone, { icon: LucideIcon; look: string }> = {
  info: { icon: Info, look: 'text-info hover:bg-info/10' },
  warning: { icon: RefreshCw, look: 'text-warning hover:bg-warning/10' },
  success: { icon: CircleArrowUp, look: 'text-success hover:bg-success/10' },
};

export function ReminderArea() {
  // `useShallow` compares the reminders one by one, so a new array with the same reminders in it
  // doesn't count as a change.
  const reminders = useReminderStore(useShallow(visibleReminders));
  // An empty box would still show its top border and padding.
  if (reminders.length === 0) return null;
  return (
    <div className="flex flex-col gap-1 border-t py-2">
      {reminders.map((reminder) => (
        <ReminderRow key={reminder.id} reminder={reminder} />
      ))}
    </div>
  );
}

/**
 * A row with an action behaves as a button but is a div, because HTML allows no button inside
 * another and the row contains the one to dismiss it. That is why focus and keys are handled by
 * hand. Without an action the row is a note, and Tab reaches just its dismiss button.
 */
function ReminderRow({ reminder: { id, tone, message, onAction } }: { reminder: Reminder }) {
  const t = useTranslations();
  const dismiss = useReminderStore((state) => state.dismiss);
  const { icon: Icon, look } = TONES[tone];
  return (
    <Tooltip content={message} side="right">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it is a button or a note, by whether it does something */}
      <div
        role={onAction ? 'button' : 'note'}
        tabIndex={onAction ? 0 : undefined}
        // The click removes the row, and must not take the focus from a text or a terminal.
        onMouseDown={keepFocus}
        onClick={onAction}
        onKeyDown={(event) => {
          // Keys pressed on the dismiss button bubble up to here. They are left alone, so that
          // Enter there dismisses the reminder without running its action.
          const onRow = event.target === event.currentTarget;
          if (!onAction || !onRow || (event.key !== 'Enter' && event.key !== ' ')) return;
          // Space would otherwise scroll as well.
          event.preventDefault();
          onAction();
        }}
        className={cn(
          'group focus-ring relative flex min-h-8 items-center gap-1.5 rounded-md py-1 pl-2 text-xs',
          look,
        )}
      >
        <Icon className="size-4 shrink-0" />
        <span className="line-clamp-5 min-w-0 flex-1 hyphens-auto break-words leading-4">
          <AnnouncedText>{message}</AnnouncedText>
        </span>
        <button
          type="button"
          aria-label={t('reminders.dismiss')}
          onClick={(event) => {
            // Without this, the click would go on to the row and run its action too.
            event.stopPropagation();
            dismiss(id);
          }}
          className="focus-ring absolute right-1 rounded-sm bg-popover p-0.5 opacity-0 hover:bg-accent focus-visible:opacity-100 group-hover:opacity-100"
        >
          <X className="size-3.5" />
        </button>
      </div>
    </Tooltip>
  );
}
