// A warning or an error of the agent.
import { CircleX, TriangleAlert } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import type { AcpLogEntry } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Draws one log entry as a coloured box with an icon and the message, whose line breaks are kept.
 * The icon carries the translated level as its label, since the level isn't written out.
 */
export function LogEntry({ entry: { level, message } }: { entry: AcpLogEntry }) {
  const t = useTranslations('acp.activityStream');
  // Any level other than 'error' is drawn as a warning.
  const isError = level === 'error';
  const Icon = isError ? CircleX : TriangleAlert;
  return (
    <div
      className={cn(
        'flex gap-2 rounded-md px-2.5 py-1.5',
        isError ? 'bg-destructive/10 text-destructive' : 'bg-warning/10 text-warning',
      )}
    >
      <Icon aria-label={isError ? t('error') : t('warning')} className="mt-0.5 size-4 shrink-0" />
      <p className="min-w-0 whitespace-pre-wrap break-words">{message}</p>
    </div>
  );
}
