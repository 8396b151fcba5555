// The signed-in person's support tickets.
import { SupportTicketsContent } from '@/components/support/SupportTicketsContent.tsx';

export default function SupportPage() {
  return (
    <div className="p-6">
      <SupportTicketsContent />
    </div>
  );
}
