// The letters before a ticket's number.
import { CapitalsInput, type CapitalsInputProps } from '@/components/ui/CapitalsInput.tsx';

export function TicketPrefixInput(props: CapitalsInputProps) {
  return <CapitalsInput placeholder="PROJ" {...props} />;
}
