// How long ago something happened. It is updated while it is shown; the tooltip has the date and the time.
import { useSyncExternalStore } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { subscribeToAges } from '@/lib/time/age-clock.ts';
import { type AgeFormat, formatAge } from '@/lib/time/age-text.ts';
import { cn } from './class-names.ts';

export interface RelativeTimeProps {
  /** A time as the service sends it. */
  time: string | null | undefined;
  format?: AgeFormat;
  /** Shown when there is no time, such as "Never". */
  missing?: string;
  className?: string;
}

export function RelativeTime({ time, format = 'ago', missing = '', className }: RelativeTimeProps) {
  const t = useTranslations();
  // The snapshot is the text itself, so a row is rendered again only when its text changes.
  const text = useSyncExternalStore(subscribeToAges, () => formatAge(time, format, t));
  if (!time || !text) return <span className={className}>{text || missing}</span>;
  const moment = new Date(time);
  const isReadable = !Number.isNaN(moment.getTime());
  return (
    <time
      dateTime={isReadable ? time : undefined}
      title={isReadable ? moment.toLocaleString() : undefined}
      className={cn('whitespace-nowrap', className)}
    >
      {text}
    </time>
  );
}
