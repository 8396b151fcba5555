// Holds the invisible field that takes what is typed until a pod's terminal or prompt is there. What an input method is
// composing would be lost with the field, so the pane keeps it until that is written.
import { type ReactNode, useEffect } from 'react';

export interface EarlyFieldProps {
  /** Must stay the same function. */
  onComposing: (isComposing: boolean) => void;
  /** The field. */
  children: ReactNode;
}

export function EarlyField({ onComposing, children }: EarlyFieldProps) {
  // The pod may end while a text is being composed.
  useEffect(() => () => onComposing(false), [onComposing]);
  return (
    <div
      className="contents"
      onCompositionStart={() => onComposing(true)}
      onCompositionEnd={() => onComposing(false)}
    >
      {children}
    </div>
  );
}
