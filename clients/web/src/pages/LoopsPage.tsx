// Opens the first loop, or shows the empty state.
import { Plus, Repeat } from 'lucide-react';
import { useEffect, useState } from 'react';
import { LoopCreateDialog } from '@/components/loops/form/LoopCreateDialog.tsx';
import { LoopsScreen } from '@/components/loops/LoopsScreen.tsx';
import { firstLoop } from '@/components/loops/loop-list.ts';
import { reloadLoops, useLoopList } from '@/components/loops/use-loop-list.ts';
import { Button } from '@/components/ui/Button.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams, useRedirectFromHere } from '@/lib/navigation/navigation.ts';

/**
 * Either a loop is there and the page redirects to it, or the list is known to be empty and the
 * page offers to create one. While the create dialog is open, the page stays even if a loop
 * appears.
 */
export default function LoopsPage() {
  const t = useTranslations('loops');
  const redirect = useRedirectFromHere();
  const { org } = useParams();
  const { loops, isKnown, failure } = useLoopList();
  const [creating, setCreating] = useState(false);
  // A loop that a colleague creates must not interrupt the user who is creating one.
  const target = creating ? undefined : firstLoop(loops)?.slug;

  // Closing the dialog lets `target` be set again, so after a creation this effect opens the first
  // loop of the list.
  useEffect(() => {
    if (org && target) redirect(`/${org}/loops/${target}`);
  }, [org, target, redirect]);

  // The spinner also covers the moment between finding a target and leaving. A failure counts only
  // while the list is unknown: once it is known, a failed reload doesn't replace the page.
  if (target || (!isKnown && !failure)) return <CenteredSpinner />;
  if (!isKnown) {
    return (
      <ErrorState
        size="full"
        what="loops"
        description={failure}
        retryLabel={t('retry')}
        onRetry={reloadLoops}
      />
    );
  }
  return (
    <LoopsScreen>
      <EmptyState
        size="full"
        icon={<Repeat strokeWidth={1.25} />}
        title={t('emptyTitle')}
        description={t('emptyDescription')}
        actions={
          <Button onClick={() => setCreating(true)}>
            <Plus />
            {t('createFirstLoop')}
          </Button>
        }
      />
      <LoopCreateDialog open={creating} onOpenChange={setCreating} onCreated={() => setCreating(false)} />
    </LoopsScreen>
  );
}
