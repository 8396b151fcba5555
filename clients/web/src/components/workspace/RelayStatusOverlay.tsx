// A small badge over the top edge of a pane: how this window reaches the relay, and the relay the pod's runner.
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { RelayStatus } from '@/lib/relay/relay-types.ts';
import {
  deriveSegments,
  relayRunnerTooltipKey,
  type SegmentStatus,
  webRelayTooltipKey,
  worstStatus,
} from './relay-segments.ts';

const dotColor: Readonly<Record<SegmentStatus, string>> = {
  ok: 'bg-success',
  connecting: 'animate-pulse bg-warning',
  warning: 'bg-(--destructive)',
  unknown: 'bg-boundary',
};
const lineColor: Readonly<Record<SegmentStatus, string>> = {
  ok: 'bg-success/60',
  connecting: 'bg-warning/60',
  warning: 'bg-(--destructive)/60',
  unknown: 'bg-boundary/60',
};
const labelColor: Readonly<Record<SegmentStatus, string>> = {
  ok: 'text-success',
  connecting: 'text-warning',
  warning: 'text-destructive',
  unknown: 'text-muted-foreground',
};
const badgeBg: Readonly<Record<SegmentStatus, string>> = {
  ok: 'border-success/40',
  connecting: 'border-warning/60',
  warning: 'border-destructive/60',
  unknown: 'border-border',
};

/** A tiny pane has room for the dots alone, which say the same in their tooltips. */
const ROOMY = '@max-[125px]:hidden';
const lineLook = 'h-px w-3 @max-[180px]:w-1';

function SegmentDot({ status, title }: { status: SegmentStatus; title: string }) {
  return (
    <span
      role="status"
      aria-label={title}
      title={title}
      className={cn('pointer-events-auto size-1.5 rounded-full', dotColor[status])}
    />
  );
}

export interface RelayStatusOverlayProps {
  connectionStatus: RelayStatus;
  isRunnerDisconnected: boolean;
  className?: string;
}

/** For a pod whose relay has a status at all. */
export function RelayStatusOverlay({
  connectionStatus,
  isRunnerDisconnected,
  className,
}: RelayStatusOverlayProps) {
  const t = useTranslations('relayStatus');
  const { webRelay, relayRunner } = deriveSegments(connectionStatus, isRunnerDisconnected);
  return (
    <div
      className={cn(
        // On the edge between header and content, where it covers no text.
        'pointer-events-none absolute select-none top-0 left-1/2 z-10 flex -translate-x-1/2 -translate-y-1/2 items-center gap-1 rounded-full border bg-background px-1.5 text-[10px]/3 @max-[180px]:gap-0.5 @max-[180px]:px-1 transition-colors',
        badgeBg[worstStatus(webRelay, relayRunner)],
        className,
      )}
    >
      <span className={cn(ROOMY, labelColor[webRelay])}>{t('web')}</span>
      <SegmentDot status={webRelay} title={t(webRelayTooltipKey(connectionStatus))} />
      <span className={cn(lineLook, lineColor[webRelay])} />
      <span className={cn(ROOMY, 'text-muted-foreground')}>{t('relay')}</span>
      <span className={cn(lineLook, lineColor[relayRunner])} />
      <SegmentDot
        status={relayRunner}
        title={t(relayRunnerTooltipKey(connectionStatus, isRunnerDisconnected))}
      />
      <span className={cn(ROOMY, labelColor[relayRunner])}>{t('runner')}</span>
    </div>
  );
}
