// A support ticket. The page starts afresh for another ticket or user, so that no reply goes to the wrong one.
import { SupportTicketView } from '@/components/support/SupportTicketView.tsx';
import { useSettingsPanel } from '@/components/support/use-settings-panel.ts';
import { useParams } from '@/lib/navigation/navigation.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

export default function SupportTicketDetailPage() {
  const { id = '' } = useParams();
  const userId = useCurrentUser()?.id;
  useSettingsPanel();
  return (
    <div data-column className="mx-auto w-full max-w-3xl p-6">
      <SupportTicketView key={`${userId} ${id}`} id={Number(id)} />
    </div>
  );
}
