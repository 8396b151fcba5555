// The signed-in person's support tickets.
import { SupportTicketsContent } from '@/components/support/SupportTicketsContent.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

export default function SupportPage() {
  const userId = useCurrentUser()?.id;
  return (
    <div data-column className="p-6">
      <SupportTicketsContent key={userId} />
    </div>
  );
}
