// The kind of a git hosting service as a small icon of our own, in the colour of the text around it.
import { CodeXml } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';

/** On a field of 24 by 24. */
const MARKS: Readonly<Record<string, string>> = {
  // A round head with two ears.
  github:
    'M4.6 3.2 8.7 6a9.6 9.6 0 0 1 6.6 0l4.1-2.8.3 5.9a7 7 0 0 1 1.3 4c0 4.5-3.9 7.7-9 7.7s-9-3.2-9-7.7a7 7 0 0 1 1.3-4z',
  // A pointed head with two ears.
  gitlab: 'M6.2 3.2 9 10h6l2.8-6.8L21.6 13 12 21.2 2.4 13z',
  // A ring that opens to its middle.
  gitee: 'M12 2.5a9.5 9.5 0 1 0 9.5 9.5v-1.7H11v3.4h6.6A6 6 0 1 1 12 6h8.2A9.5 9.5 0 0 0 12 2.5z',
};

export interface GitProviderIconProps {
  /** "github", "gitlab" or "gitee"; anything else gets the general icon. */
  provider: string;
  className?: string;
}

export function GitProviderIcon({ provider, className }: GitProviderIconProps) {
  const look = cn('size-4 shrink-0', className);
  if (!Object.hasOwn(MARKS, provider)) return <CodeXml aria-hidden="true" className={look} />;
  return (
    <svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true" className={look}>
      <path d={MARKS[provider]} />
    </svg>
  );
}
