// The popover for a channel's pods or members: those that belong to the channel, and those that can be added.
import { Plus, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/Popover.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface ManagerPopoverProps {
  icon: ReactNode;
  /** Shown beside the icon. Undefined while it is loading. */
  count: number | undefined;
  /**
   * Tooltip of the trigger and the start of its accessible name. "Members" with a count of 3 is
   * announced as "Members 3". While the count is undefined, the space left over is trimmed, which
   * gives "Members". A count of 0 is kept, since `??` replaces only null and undefined.
   */
  label: string;
  title: string;
  description?: string;
  /** Mounted only while the popover is open. */
  children: ReactNode;
}

/**
 * Leaves the open state to `Popover`; no prop sets or reports it. The content scrolls as a whole
 * once it outgrows `--popover-room`, while a `ManagedList` among the children has a height limit
 * of its own as well.
 */
export function ManagerPopover({ icon, count, label, title, description, children }: ManagerPopoverProps) {
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          aria-label={`${label} ${count ?? ''}`.trim()}
          title={label}
          className="h-7 gap-1 px-2 text-muted-foreground tabular-nums"
        >
          {icon}
          {count}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" className="max-h-(--popover-room) w-72 overflow-y-auto p-0">
        <header className="border-b px-3 py-2">
          <h2 className="font-semibold">{title}</h2>
          {description && <p className="text-muted-foreground text-xs">{description}</p>}
        </header>
        {children}
      </PopoverContent>
    </Popover>
  );
}

export interface ManagedEntry {
  /**
   * Has to be unique within its list and stay the same between renders, since `LongList` tells the
   * rows apart by it.
   */
  key: string;
  icon: ReactNode;
  name: string;
  detail?: string;
  /** Adds or removes the entry. Missing if that isn't possible. */
  action?: () => Promise<unknown>;
  /**
   * Replaces the default label, which joins the translated "add" or "remove" with the entry's
   * name.
   */
  actionLabel?: string;
}

export interface ManagedListProps {
  title: string;
  /** May be more than the number of entries. */
  total: number;
  /**
   * Only these get rows, whereas the heading shows `total`: 50 entries with a total of 120 appear
   * under "(120)".
   */
  entries: readonly ManagedEntry[];
  /**
   * Decides the icon, the default label and the visibility of the button. A "remove" button stays
   * hidden until the row is hovered or the button has keyboard focus, but is shown while its
   * action runs.
   */
  kind: 'add' | 'remove';
}

export function ManagedList({ title, total, entries, kind }: ManagedListProps) {
  // Goes by `total`, not by the entries, so a total of 5 with no entries still shows the heading.
  if (total === 0) return null;
  return (
    <section className="border-b p-1 last:border-b-0">
      <h3 className="px-2 py-1 text-muted-foreground text-xs">
        {title} ({total})
      </h3>
      <LongList
        className="max-h-64"
        items={entries}
        keyOf={(entry) => entry.key}
        rowHeight={36}
        row={(entry) => <ManagedRow entry={entry} kind={kind} />}
      />
    </section>
  );
}

/**
 * Each row tracks its own action, so the other rows stay usable while one is busy.
 */
function ManagedRow({ entry, kind }: { entry: ManagedEntry; kind: ManagedListProps['kind'] }) {
  const t = useTranslations();
  const [busy, setBusy] = useState(false);
  const { icon, name, detail, action, actionLabel } = entry;
  const run = async () => {
    // `aria-disabled` only announces the state and doesn't stop clicks. This check is what keeps a
    // second click from starting the action again.
    if (busy) return;
    setBusy(true);
    try {
      // The result is ignored. A row comes or goes only when the caller passes different entries.
      await action?.();
    } catch (error) {
      // Handled here because the click handler's promise isn't awaited by anyone, so a rejection
      // would otherwise go unhandled.
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    } finally {
      // Also runs after a failure, so that the user can try again.
      setBusy(false);
    }
  };
  // Capitalised, since JSX takes a lower-case name for an HTML element.
  const Icon = kind === 'add' ? Plus : X;
  return (
    <div className="group flex min-h-9 items-center gap-2 rounded-sm px-2 py-1 hover:bg-accent/50 [&>svg]:size-4 [&>svg]:shrink-0">
      {icon}
      <span className="min-w-0 flex-1">
        <span className="block truncate">{name}</span>
        {detail && <span className="block truncate font-mono text-muted-foreground text-xs">{detail}</span>}
      </span>
      {action && (
        <IconButton
          side="left"
          label={actionLabel ?? `${t(`channels.actions.${kind}`)} ${name}`}
          // `disabled` would take the focus away.
          aria-disabled={busy}
          onClick={run}
          className={
            kind === 'remove' && !busy
              ? 'size-6 opacity-0 focus-visible:opacity-100 group-hover:opacity-100'
              : 'size-6'
          }
        >
          {busy ? <Spinner size="sm" /> : <Icon />}
        </IconButton>
      )}
    </div>
  );
}
