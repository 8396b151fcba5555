// The page of a ticket, with a link back to the list.
import { ArrowLeft, ChevronRight } from 'lucide-react';
import { TicketDetail } from '@/components/tickets/detail/TicketDetail.tsx';
import { useTicketAddress } from '@/components/tickets/use-ticket-address.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';

/** A component of its own, since the page stays when the user opens another ticket. */
const OneTicket = asScreen(TicketDetail);

/**
 * Puts a navigation bar above the ticket named in the route. The arrow goes back in the history,
 * wherever the user came from, while the link beside it leads to the ticket list.
 */
export default function TicketDetailPage() {
  const t = useTranslations();
  const router = useRouter();
  // Called without an argument it gives the address of the list, and with a slug that of one
  // ticket.
  const addressOf = useTicketAddress();
  // The slug is shown in the bar, passed to the ticket and used for its key. A change of slug
  // therefore mounts a new `OneTicket`, while this page and its bar stay.
  const { slug = '' } = useParams();
  return (
    <div className="mx-auto flex h-full max-w-7xl flex-col">
      <nav aria-label="Breadcrumb" className="flex h-11 shrink-0 items-center gap-1.5 border-b px-3">
        <IconButton label={t('common.back')} onClick={router.back}>
          <ArrowLeft />
        </IconButton>
        <Link
          href={addressOf()}
          className="focus-ring rounded-sm px-1 text-muted-foreground hover:text-foreground"
        >
          {t('tickets.title')}
        </Link>
        <ChevronRight className="size-3.5 text-muted-foreground" />
        <span className="truncate rounded-sm bg-muted px-1.5 font-mono text-xs leading-5">{slug}</span>
      </nav>
      <div className="min-h-0 flex-1">
        <OneTicket key={addressOf(slug)} slug={slug} />
      </div>
    </div>
  );
}
