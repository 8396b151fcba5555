// The status of a tool call: running, successful, failed, or finished without a word about its success.
import { Circle, CircleCheck, CircleX, LoaderCircle } from 'lucide-react';
import type { AcpToolCall } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export function ToolStatusIcon({ toolCall: { status, success } }: { toolCall: AcpToolCall }) {
  const t = useTranslations('acp.toolStatus');
  if (status !== 'completed') {
    return <LoaderCircle aria-label={t('running')} className="size-3.5 shrink-0 animate-spin text-info" />;
  }
  if (success === undefined) {
    return <Circle aria-label={t('finished')} className="size-3.5 shrink-0 text-muted-foreground" />;
  }
  return success ? (
    <CircleCheck aria-label={t('succeeded')} className="size-3.5 shrink-0 text-success" />
  ) : (
    <CircleX aria-label={t('failed')} className="size-3.5 shrink-0 text-destructive" />
  );
}
