// A runner's status as a small dot in its colour.
import { cn } from '@/components/ui/class-names.ts';
import { getRunnerStatusInfo } from '@/lib/runners/runner-status.ts';
import { TONES } from '@/theme/tones.ts';

export function RunnerDot({ status }: { status: string }) {
  const { label, dotColor } = getRunnerStatusInfo(status) ?? { label: status, ...TONES.neutral };
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={cn('size-2 shrink-0 rounded-full', dotColor)}
    />
  );
}
