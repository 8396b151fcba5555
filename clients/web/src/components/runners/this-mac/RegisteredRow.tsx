// This machine as one of the organisation's runners.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Laptop } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { RunnerDot } from '../RunnerDot.tsx';
import { RunnerFacts } from '../RunnerFacts.tsx';

export interface RegisteredRowProps {
  runner: CachedRunner;
  /**
   * Tells of the service on this machine, whereas the dot shows the status in the runner's record.
   * The two come from different sources and can disagree for a while, so both are shown.
   */
  serviceRunning: boolean;
  onClick: () => void;
}

/**
 * The whole row is one button. HTML allows only phrasing content inside a button, which is why the
 * layout is built from spans and not from divs or paragraphs.
 */
export function RegisteredRow({ runner, serviceRunning, onClick }: RegisteredRowProps) {
  const t = useTranslations('infra.localRunner');
  return (
    <button type="button" onClick={onClick} className={cn(rowLook, 'h-auto w-full py-1.5')}>
      <Laptop />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5">
          <RunnerDot status={runner.status} />
          <span className="truncate" title={runner.node_id}>
            {runner.node_id}
          </span>
        </span>
        <RunnerFacts runner={runner}>
          <span className={serviceRunning ? 'text-success' : 'text-warning'}>
            · {serviceRunning ? t('active') : t('serviceStopped')}
          </span>
        </RunnerFacts>
      </span>
    </button>
  );
}
