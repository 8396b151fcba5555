// Resumes an ended pod in a new one: in the same folder, with the same agent session.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { RotateCcw } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';
import { createPod } from '@/lib/pods/pod-client.ts';

/**
 * Asks whether an ended pod should be resumed, creates the new pod and then leads to the
 * workspace. The parent opens the dialog by passing a pod and closes it by taking the pod away.
 * `useDialogSave` runs the request and keeps the busy state and the error; after a success its
 * `onClose` first tells the parent and then navigates.
 */
export interface ResumeDialogProps {
  runner: CachedRunner;
  /** The ended pod; without one the dialog is closed. */
  pod: CachedPod | undefined;
  onClose: () => void;
}

export function ResumeDialog({ runner, pod, onClose }: ResumeDialogProps) {
  const t = useTranslations();
  const { org = '' } = useParams();
  const router = useRouter();
  const text = (key: string) => t(`runners.detail.${key}`);
  // A ref and not state: `onClose` reads the key right after the save has written it, and a state
  // value would still be the one from an earlier render.
  const created = useRef<string>(undefined);
  const {
    saving: loading,
    failure,
    reason,
    save,
  } = useDialogSave({
    failedText: text('resumeFailed'),
    logLabel: 'Failed to resume a pod:',
    // The notice prefers this reason and falls back to the general failure text when there is
    // none.
    reasonOf: (error) => getLocalizedErrorMessage(error, t, '', { contextPrefix: 'runners.resume' }),
    // Not called when the user has left meanwhile: they stay where they are.
    onClose() {
      onClose();
      // With the new key `abc` in organization `acme` this is `/acme/workspace?pod=abc`. If the
      // reply named no pod, it is the plain workspace.
      router.push(`/${org}/workspace${created.current ? `?pod=${created.current}` : ''}`);
    },
  });

  const resume = () => {
    if (!pod) return;
    void save(async (draftId) => {
      // The source pod's key and the session flag are what tie the new pod to the ended one. It is
      // requested on the runner that this dialog was given.
      const input = {
        agent_slug: pod.agent?.slug ?? '',
        runner_id: runner.id,
        source_pod_key: pod.pod_key,
        resume_agent_session: true,
        cols: 120,
        rows: 30,
      };
      const reply = await createPod(org, input, draftId);
      created.current = reply.pod?.pod_key;
    });
  };

  // While the request runs, attempts to close are ignored and Cancel is disabled, so the dialog
  // stays until the outcome is known.
  return (
    <Dialog open={pod !== undefined} onOpenChange={() => !loading && onClose()}>
      <DialogContent
        title={text('resumeDialogTitle')}
        description={t('runners.detail.resumeDialogDescription', { podKey: pod?.pod_key ?? '' })}
      >
        <DialogBody className="flex flex-col gap-3">
          <p>{text('resumeDialogInfo')}</p>
          <Notice>{reason || failure}</Notice>
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="outline" disabled={loading} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button type="button" loading={loading} onClick={resume}>
            {!loading && <RotateCcw />}
            {text('confirmResumeBtn')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
