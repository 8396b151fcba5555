// A ticket's slug, as a link to its page.
import { Link } from '@/lib/navigation/Link.tsx';
import { useTicketAddress } from '../use-ticket-address.ts';

export function SlugLink({ slug }: { slug: string }) {
  const addressOf = useTicketAddress();
  return (
    <Link
      href={addressOf(slug)}
      onClick={(event) => event.stopPropagation()}
      className="focus-ring truncate rounded-sm font-mono text-primary text-xs hover:underline"
    >
      {slug}
    </Link>
  );
}
