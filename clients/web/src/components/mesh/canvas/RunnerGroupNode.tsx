// A runner on the mesh canvas: the frame around its pods.
import type { NodeProps } from '@xyflow/react';
import { memo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { TONES } from '@/theme/tones.ts';
import type { RunnerGroupCanvasNode } from './mesh-layout.ts';

/**
 * The frame fills the size that its node has on the canvas. The pods are nodes of their own and
 * not children of this element.
 */
export const RunnerGroupNode = memo(({ data }: NodeProps<RunnerGroupCanvasNode>) => {
  const t = useTranslations('mesh.runnerGroup');
  // Every status other than 'online', including a missing one, is shown as offline.
  const isOnline = data.runnerStatus === 'online';
  const tone = isOnline ? 'success' : 'neutral';
  // In a narrow frame only the runner's id gives way: it is cut off, with the full id in its
  // tooltip, while the state and the number of pods keep their width.
  return (
    <div className="size-full rounded-md border border-(--canvas-group-border) bg-(--canvas-group)">
      <div className="flex h-10 items-center gap-2 px-3">
        <span className={cn('size-2 shrink-0 rounded-full', TONES[tone].dotColor)} />
        <span className="min-w-0 truncate font-medium" title={data.runnerNodeId}>
          {data.runnerNodeId}
        </span>
        <StateTag tone={tone} className="shrink-0">
          {t(isOnline ? 'online' : 'offline')}
        </StateTag>
        <span className="ml-auto shrink-0 text-muted-foreground text-xs tabular-nums">
          {t('podCount', { count: data.podCount })}
        </span>
      </div>
    </div>
  );
});
