// Repository, priority and dates, below a ticket's title. Unknown ones are left out.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import type { ReactNode } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { formatDueDate } from '../due-date.ts';

/**
 * A fact is drawn only if its value is truthy, so null, undefined and an empty string drop the
 * label together with the value. The due date goes through formatDueDate because a date without a
 * time means a day in the user's calendar; created_at is parsed directly and shown as a local
 * date.
 */
export function TicketFacts({ ticket }: { ticket: CachedTicket }) {
  const t = useTranslations('tickets');
  const { repository, priority, due_date, created_at } = ticket;
  return (
    <dl className="flex flex-wrap gap-x-5 gap-y-1 text-xs">
      {repository && (
        <Fact label={t('detail.repository')}>
          <span className="wrap-anywhere font-mono">{repository.name}</span>
        </Fact>
      )}
      {priority && <Fact label={t('detail.priority')}>{t(`priority.${priority}`)}</Fact>}
      {due_date && <Fact label={t('detail.dueDate')}>{formatDueDate(due_date)}</Fact>}
      {created_at && <Fact label={t('detail.opened')}>{new Date(created_at).toLocaleDateString()}</Fact>}
    </dl>
  );
}

/**
 * The div keeps a label and its value together when the facts wrap. HTML allows such a group only
 * directly inside a dl.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex gap-1.5">
      <dt className="text-muted-foreground">{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}
