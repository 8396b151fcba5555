// Resumes a runner's pod that has ended, or names the pod that continues it.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { RotateCcw } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import { canResume } from './runner-pods.ts';

/**
 * Decides what the action cell of a pod shows: the pod that continues it, a button to resume it,
 * or nothing. The button only reports the pod through `onResume`; resuming itself is up to the
 * caller.
 */
interface PodActionProps {
  pod: CachedPod;
  sandbox: CachedSandboxStatus | undefined;
  onResume: (pod: CachedPod) => void;
}

export function PodAction({ pod, sandbox, onResume }: PodActionProps) {
  const t = useTranslations('runners.detail');
  // Checked before `canResume`, so a pod that already has a successor never offers the button. The
  // short key is shown, and the full one is in the title.
  const next = pod.resumed_by_pod_key;
  if (next) {
    return (
      <span className="text-muted-foreground text-xs" title={next}>
        {t('alreadyResumedBadge', { podKey: getShortPodKey(next) })}
      </span>
    );
  }
  if (!canResume(pod, sandbox)) return null;
  return (
    <Tooltip content={t('resumeTooltip')}>
      <Button type="button" variant="outline" size="sm" className="h-7" onClick={() => onResume(pod)}>
        <RotateCcw />
        {t('resume')}
      </Button>
    </Tooltip>
  );
}
