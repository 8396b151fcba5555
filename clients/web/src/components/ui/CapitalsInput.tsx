// A text field that turns all letters into capitals.
import { RewrittenInput, type RewrittenInputProps } from './RewrittenInput.tsx';

export type CapitalsInputProps = Omit<RewrittenInputProps, 'rewrite'>;

export function CapitalsInput(props: CapitalsInputProps) {
  return <RewrittenInput {...props} rewrite={(text) => text.toUpperCase()} />;
}
