// The personal tab "support".
import { SupportTicketsContent } from './SupportTicketsContent.tsx';

export default function SupportSettings() {
  return <SupportTicketsContent variant="narrow" />;
}
