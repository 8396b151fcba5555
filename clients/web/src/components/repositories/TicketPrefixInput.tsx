// The field for a ticket prefix, such as the "API" of API-12.
import { CapitalsInput, type CapitalsInputProps } from '@/components/ui/CapitalsInput.tsx';

export function TicketPrefixInput(props: CapitalsInputProps) {
  return <CapitalsInput placeholder="PROJ" {...props} />;
}
