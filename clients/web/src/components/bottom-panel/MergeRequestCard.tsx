// One merge request. A click anywhere on it opens it at its code host; its pipeline is a link of its own.
import { ArrowRight, CircleX, ExternalLink, GitBranch, GitMerge, GitPullRequest } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { MergeRequestRecord } from '@/lib/repositories/repository-client.ts';
import type { Tone } from '@/theme/tones.ts';

/**
 * Shows the state, title, number and branches of one merge request, and its pipeline if a status
 * is known. The title's link is stretched over the card by a pseudo-element, for which the list
 * item is the positioned ancestor. The pipeline badge is positioned too and comes later, so it
 * lies above that layer and keeps its own click.
 */
export interface MergeRequestCardProps {
  mr: MergeRequestRecord;
  /** The kind of code host, which decides how a request is numbered. */
  providerType: string | undefined;
  t: Translator;
}

/**
 * Request 12 is written '#12' for 'github' and '!12' for every other provider, an unknown one
 * included. An empty title is replaced by a translated text and gets no tooltip.
 */
export function MergeRequestCard({ mr, providerType, t }: MergeRequestCardProps) {
  return (
    <li className="relative rounded-md border px-3 py-2 hover:bg-accent">
      <div className="flex items-center gap-2">
        <MRStateIcon state={mr.state} />
        <WebLink
          address={mr.mr_url}
          title={mr.title || undefined}
          // The link covers the whole card.
          className="min-w-0 truncate font-medium after:absolute after:inset-0 after:rounded-md"
        >
          {mr.title || t('ide.bottomPanel.deliveryTab.untitled')}
        </WebLink>
        <span className="shrink-0 text-muted-foreground">
          {providerType === 'github' ? '#' : '!'}
          {mr.mr_iid}
        </span>
        <ExternalLink className="ml-auto size-3.5 shrink-0 text-muted-foreground" />
      </div>
      <div className="mt-1 flex items-center gap-1.5 font-mono text-muted-foreground text-xs [&>svg]:size-3.5 [&>svg]:shrink-0">
        <GitBranch />
        <span className="min-w-0 truncate">{mr.source_branch}</span>
        <ArrowRight />
        <span className="min-w-0 truncate">{mr.target_branch}</span>
      </div>
      {mr.pipeline_status && <PipelineStatusBadge status={mr.pipeline_status} url={mr.pipeline_url} />}
    </li>
  );
}

/**
 * Any state besides 'merged', 'closed' and 'opened' falls through to the pull request icon in a
 * muted color.
 */
export function MRStateIcon({ state }: { state: string }) {
  const look = 'size-4 shrink-0';
  if (state === 'merged') return <GitMerge className={cn(look, 'text-[light-dark(#7c3aad,#c59af0)]')} />;
  if (state === 'closed') return <CircleX className={cn(look, 'text-destructive')} />;
  return (
    <GitPullRequest className={cn(look, state === 'opened' ? 'text-success' : 'text-muted-foreground')} />
  );
}

const PIPELINE_TONES: Readonly<Record<string, Tone>> = {
  success: 'success',
  failed: 'destructive',
  running: 'info',
  pending: 'warning',
};

/**
 * Needs its relative class: without it the card's stretched link would cover the badge and take
 * its clicks.
 */
export function PipelineStatusBadge({ status, url }: { status: string; url: string }) {
  // Looks at own keys only, so that a status such as 'constructor' doesn't pick up something
  // inherited from Object. A status outside the table, like 'skipped', becomes 'neutral'.
  const tone = (Object.hasOwn(PIPELINE_TONES, status) && PIPELINE_TONES[status]) || 'neutral';
  return (
    <WebLink address={url} className="relative mt-1.5 inline-flex max-w-full rounded-full">
      <StateTag tone={tone} icon={status === 'running' && <Spinner size="sm" />}>
        Pipeline: {status}
      </StateTag>
    </WebLink>
  );
}
