// The user's support tickets.
import { SupportTicketsContent } from '@/components/support/SupportTicketsContent.tsx';
import { useSettingsPanel } from '@/components/support/use-settings-panel.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

/**
 * Shows the ticket list, keyed by the user's id so that another user doesn't inherit the state of
 * the previous one.
 */
export default function SupportPage() {
  const userId = useCurrentUser()?.id;
  useSettingsPanel();
  return (
    <div data-column className="p-6">
      <SupportTicketsContent key={userId} />
    </div>
  );
}
