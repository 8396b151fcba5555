// The organisation's pods on their runners, on a canvas that follows their states.
import { ReactFlowProvider, useReactFlow } from '@xyflow/react';
import { Maximize, Network, RefreshCw, ZoomIn, ZoomOut } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { MeshTopology } from '@/components/mesh/canvas/MeshTopology.tsx';
import { FIT } from '@/components/mesh/canvas/mesh-layout.ts';
import { isActiveNode } from '@/components/mesh/mesh-pods.ts';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { PageHeading } from '@/components/ui/PageHeading.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useMeshStore, useTopology } from '@/lib/mesh/mesh-store.ts';

/**
 * Kept outside the components, so that the first load, the retry and the refresh button share one
 * function. `getState` reads the store at the call, without subscribing to it.
 */
const refresh = () => useMeshStore.getState().fetchTopology();

/**
 * The provider has to be above both the header and the canvas: `useReactFlow` in `MeshHeader`
 * works only below it, and through it the header's buttons move the canvas that `MeshTopology`
 * draws.
 */
export default function MeshPage() {
  return (
    <ReactFlowProvider>
      <Mesh />
    </ReactFlowProvider>
  );
}

/**
 * Whether a topology is there decides how errors and loading look. Without one, an error fills the
 * page, and the spinner returns during a retry. With one, the canvas stays: an error becomes a bar
 * above it that can be dismissed, and loading a small tag in its corner.
 */
function Mesh() {
  const t = useTranslations('mesh.page');
  const topology = useTopology();
  const loading = useMeshStore((state) => state.loading);
  const error = useMeshStore((state) => state.error);
  /** The canvas still shows everything, as at first. */
  const [isFitted, setFitted] = useState(true);
  // Keeps the same identity across renders, so the canvas doesn't get a new callback each time the
  // store changes.
  const onViewMoved = useCallback(() => setFitted(false), []);
  useEffect(refresh, []);

  return (
    <div className="flex h-full flex-col">
      <MeshHeader isFitted={isFitted} onFittedChange={setFitted} />
      {error && topology && (
        <div
          role="alert"
          className="flex shrink-0 items-center gap-3 border-b bg-(--destructive)/10 px-4 py-1.5 text-destructive"
        >
          <span className="min-w-0 flex-1 break-words">{error}</span>
          <Button variant="ghost" size="sm" onClick={useMeshStore.getState().clearError}>
            {t('dismiss')}
          </Button>
        </div>
      )}
      <div className="relative min-h-0 flex-1">
        {!topology ? (
          error && !loading ? (
            <ErrorState size="full" what="mesh" description={error} onRetry={refresh} />
          ) : (
            <CenteredSpinner />
          )
        ) : topology.nodes.length === 0 ? (
          <EmptyState
            size="full"
            icon={<Network strokeWidth={1.25} />}
            title="No Active Pods"
            description="Start an Quillbay to see it in the mesh"
          />
        ) : (
          <MeshTopology topology={topology} onViewMoved={onViewMoved} />
        )}
        {loading && topology && (
          <StateTag tone="info" className="absolute top-3 right-3 bg-background">
            {t('updating')}
          </StateTag>
        )}
      </div>
    </div>
  );
}

/**
 * `Mesh` holds the flag because two sides change it: the header through `onFittedChange`, and the
 * canvas through `onViewMoved`.
 */
interface MeshHeaderProps {
  isFitted: boolean;
  onFittedChange: (isFitted: boolean) => void;
}

/**
 * Until the first topology arrives both counts are 0, so their tags are made invisible; they still
 * take up their space, and the header doesn't shift when the numbers appear. With three runners of
 * which two are 'online', the second tag gets online 2 and total 3.
 */
function MeshHeader({ isFitted, onFittedChange }: MeshHeaderProps) {
  const t = useTranslations('mesh.page');
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  const topology = useTopology();
  const { nodes = [], runners = [] } = topology ?? {};
  const loading = useMeshStore((state) => state.loading);
  // Calls `change` without arguments, because `zoomIn` and `zoomOut` would take a click event for
  // their options. Any zoom by these buttons ends the fitted state, even if the view is already at
  // its limit.
  const zoom = (change: () => unknown) => {
    change();
    onFittedChange(false);
  };
  return (
    <header className="drag-region flex min-h-12 shrink-0 flex-wrap items-center gap-x-3 gap-y-1 border-b px-4 py-2">
      <PageHeading className="font-semibold text-base">{t('title')}</PageHeading>
      <StateTag
        tone="success"
        icon={<span className="size-1.5 rounded-full bg-success" />}
        className={cn(!topology && 'invisible')}
      >
        {t('activePods', { count: nodes.filter(isActiveNode).length })}
      </StateTag>
      <StateTag icon={<span aria-hidden="true">🖥</span>} className={cn(!topology && 'invisible')}>
        {t('runnersOnline', {
          online: runners.filter(({ status }) => status === 'online').length,
          total: runners.length,
        })}
      </StateTag>
      <div className="ml-auto flex items-center gap-2">
        <div className="flex rounded-md border p-px">
          <IconButton label={t('zoomOut')} onClick={() => zoom(zoomOut)}>
            <ZoomOut />
          </IconButton>
          <IconButton
            label={t('fit')}
            aria-pressed={isFitted}
            className={cn(isFitted && 'bg-accent text-accent-foreground')}
            onClick={() => {
              // Uses the shared `FIT` options. The button is marked as pressed at once, without
              // waiting for the result of `fitView`.
              void fitView(FIT);
              onFittedChange(true);
            }}
          >
            <Maximize />
          </IconButton>
          <IconButton label={t('zoomIn')} onClick={() => zoom(zoomIn)}>
            <ZoomIn />
          </IconButton>
        </div>
        <Button variant="outline" size="sm" onClick={refresh}>
          <RefreshCw className={cn(loading && 'animate-spin')} />
          {t('refresh')}
        </Button>
      </div>
    </header>
  );
}
