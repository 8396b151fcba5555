// The agent's plan, with a chip for each step.
import { Circle, CircleCheck, LoaderCircle, type LucideIcon } from 'lucide-react';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { usePodTitle } from '@/components/workspace/use-pod-title.ts';
import type { AcpPlanStep } from '@/lib/acp/acp-session.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { Tone } from '@/theme/tones.ts';

/** A long plan scrolls: the step under way stays in view. */
const bringIntoView = (chip: HTMLElement | null) => chip?.scrollIntoView({ block: 'nearest' });

/** By status. Any other status counts as pending. */
const STEPS: Readonly<Record<string, { tone: Tone; icon: LucideIcon; iconClass?: string }>> = {
  completed: { tone: 'success', icon: CircleCheck },
  in_progress: { tone: 'info', icon: LoaderCircle, iconClass: 'animate-spin' },
  pending: { tone: 'neutral', icon: Circle },
};

function StepChip({ title, status }: AcpPlanStep) {
  const t = useTranslations('acp.plan');
  const isUnderWay = status === 'in_progress';
  const shown = Object.hasOwn(STEPS, status) ? status : 'pending';
  const { tone, icon: Icon, iconClass } = STEPS[shown]!;
  return (
    <li ref={isUnderWay ? bringIntoView : undefined} title={title} className="flex min-w-0 scroll-my-5">
      <StateTag tone={tone} icon={<Icon aria-label={t(shown)} className={iconClass} />}>
        {title}
      </StateTag>
    </li>
  );
}

export function AcpPlanTracker({ podKey }: { podKey: string }) {
  const t = useTranslations('acp.plan');
  const plan = useAcpSessionField(podKey, (session) => session.plan);
  const title = usePodTitle(podKey);
  if (plan.length === 0) return null;
  return (
    <section
      aria-label={t('of', { title })}
      className="flex max-h-24 shrink-0 flex-wrap gap-x-2 gap-y-1 overflow-y-auto border-b px-4 py-2 text-muted-foreground text-xs low:max-h-9 [@container_(max-height:240px)]:hidden"
    >
      <h3 className="sticky top-0 self-start py-0.5 font-medium">{t('title')}</h3>
      {/* Under the heading where little room is left beside it. */}
      <ol className="flex min-w-0 grow basis-28 flex-wrap gap-1.5">
        {plan.map((step, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is known by its place in the plan
          <StepChip key={index} {...step} />
        ))}
      </ol>
    </section>
  );
}
