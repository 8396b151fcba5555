// One support ticket; each has its own place, so that nothing of another is on show or answered.
import { SupportTicketView } from '@/components/support/SupportTicketView.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';

export default function SupportTicketDetailPage() {
  const { id = '' } = useParams();
  return (
    <div className="mx-auto w-full max-w-3xl p-6">
      <SupportTicketView key={id} id={Number(id)} />
    </div>
  );
}
