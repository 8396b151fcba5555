// How a tool call stands: it runs, it worked, it failed, or nobody said.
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
