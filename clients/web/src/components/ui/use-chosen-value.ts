// The value of a control, which is either controlled (`value`) or uncontrolled (`defaultValue`).
import { useState } from 'react';

export interface ChosenValueOptions {
  value?: string;
  defaultValue?: string;
  /** Called with every choice, also when it equals the current value. */
  onValueChange?: (value: string) => void;
}

export function useChosenValue({ value, defaultValue = '', onValueChange }: ChosenValueOptions) {
  const [stored, setStored] = useState(defaultValue);
  const choose = (next: string) => {
    if (value === undefined) setStored(next);
    onValueChange?.(next);
  };
  return [value ?? stored, choose] as const;
}
