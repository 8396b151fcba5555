// A runner's status as a small dot in its colour.
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getRunnerStatusInfo } from '@/lib/runners/runner-status.ts';
import { TONES } from '@/theme/tones.ts';

export function RunnerDot({ status }: { status: string }) {
  const t = useTranslations('common');
  // For a status without an entry: the raw status serves as the label, or the word for unknown
  // when it is blank, on a neutral dot.
  const unknown = { label: status || t('unknown'), ...TONES.neutral };
  // The label is the dot's only text, both for screen readers and as the tooltip.
  const { label, dotColor } = getRunnerStatusInfo(status) ?? unknown;
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={cn('size-2 shrink-0 rounded-full', dotColor)}
    />
  );
}
