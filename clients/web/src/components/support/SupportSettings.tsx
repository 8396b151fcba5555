// The "Support" tab of the personal settings.
import { SupportTicketsContent } from './SupportTicketsContent.tsx';

export default function SupportSettings() {
  return <SupportTicketsContent variant="narrow" />;
}
