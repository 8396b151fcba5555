// A loop's state as a small dot: running, enabled or disabled.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { TONES } from '@/theme/tones.ts';
import { type LoopLook, loopLook } from './loop-looks.ts';

/**
 * The `Record` type demands an entry for each `LoopLook`, so a new look fails to compile until it
 * has a label and a colour here. The `idle` look is announced as disabled.
 */
const LOOKS: Readonly<Record<LoopLook, { label: string; dot: string }>> = {
  running: {
    label: 'loops.statusRunning',
    dot: cn(TONES.info.dotColor, 'animate-pulse ring-3 ring-info/25'),
  },
  enabled: { label: 'loops.statusEnabled', dot: TONES.success.dotColor },
  idle: { label: 'loops.statusDisabled', dot: TONES.neutral.dotColor },
};

/**
 * Takes no namespace for its translations, because the labels above already begin with `loops.`.
 * The label is also the accessible name, since colour alone wouldn't tell the state.
 */
export function LoopDot({ loop }: { loop: CachedLoop }) {
  const t = useTranslations();
  const { label, dot } = LOOKS[loopLook(loop)];
  return (
    <span
      role="img"
      aria-label={t(label)}
      title={t(label)}
      className={cn('size-2 shrink-0 rounded-full', dot)}
    />
  );
}
