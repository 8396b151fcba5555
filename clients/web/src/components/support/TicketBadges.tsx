// The badges for the category, priority and status of a support ticket.
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { SupportTicket } from '@/lib/support/support-client.ts';
import type { Tone } from '@/theme/tones.ts';

/**
 * Turns the raw category, priority and status of a ticket into translated tags. The exported
 * badges each pass their group and, where there is one, a colour table to ValueBadge, which looks
 * up the tone and builds the translation key, such as `status.open`. TicketBadges puts the three
 * in a row.
 */
type Looks = Readonly<Record<string, Tone>>;

/**
 * "closed" has no entry on purpose of the lookup below: it gets the outline.
 */
const STATUS_LOOKS: Looks = { open: 'destructive', in_progress: 'info', resolved: 'neutral' };
const PRIORITY_LOOKS: Looks = { low: 'neutral', medium: 'info', high: 'destructive' };

/** A value without a colour gets an outline. */
function ValueBadge({ group, value, looks = {} }: { group: string; value: string; looks?: Looks }) {
  const t = useTranslations('support');
  // Values are plain strings, so an inherited name such as "constructor" must not find something
  // on the object's prototype.
  const tone = Object.hasOwn(looks, value) ? looks[value] : undefined;
  return (
    <StateTag tone={tone} className={tone ? undefined : 'border bg-transparent'}>
      {t(`${group}.${value}`)}
    </StateTag>
  );
}

export const TicketStatusBadge = ({ status }: { status: string }) => (
  <ValueBadge group="status" value={status} looks={STATUS_LOOKS} />
);
/**
 * Without a table, each category gets the outline.
 */
export const TicketCategoryBadge = ({ category }: { category: string }) => (
  <ValueBadge group="category" value={category} />
);
export const TicketPriorityBadge = ({ priority }: { priority: string }) => (
  <ValueBadge group="priority" value={priority} looks={PRIORITY_LOOKS} />
);

export function TicketBadges({ ticket }: { ticket: SupportTicket }) {
  return (
    <span className="flex flex-wrap gap-1.5">
      <TicketStatusBadge status={ticket.status} />
      <TicketCategoryBadge category={ticket.category} />
      <TicketPriorityBadge priority={ticket.priority} />
    </span>
  );
}
