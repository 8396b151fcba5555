import { useUnsent } from './unsent-texts.ts';

/** For places that hold nothing but a text. What is stored there and damaged is none. */
export function useUnsentWords(place: string): string | undefined {
  const stored = useUnsent<unknown>(place);
  return typeof stored === 'string' ? stored : undefined;
}
