// The pod's bindings to other pods, by direction.
import type { CachedMeshEdge, CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { Activity, ArrowDownLeft, ArrowRight, ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { PanelHint, SelectPodFirst } from './PanelHint.tsx';

/**
 * Shows which other pods the selected pod is bound to, in one section for incoming and one for
 * outgoing bindings. A hint takes the place of both when no pod is selected or neither direction
 * has an entry. Each edge becomes one row that reads from source to target, so the selected pod
 * stands on the right of an incoming row and on the left of an outgoing one. Everything comes in
 * through props; nothing is fetched or stored here.
 */
export interface ActivityTabContentProps {
  selectedPodKey: string | null;
  incomingBindings: readonly CachedMeshEdge[];
  outgoingBindings: readonly CachedMeshEdge[];
  getPodInfo: (podKey: string) => Pick<CachedMeshNode, 'model'> | undefined;
  t: Translator;
}

export function ActivityTabContent({
  selectedPodKey,
  incomingBindings,
  outgoingBindings,
  getPodInfo,
  t,
}: ActivityTabContentProps) {
  if (!selectedPodKey) return <SelectPodFirst t={t} />;
  // One empty direction is no reason for the hint: its section is left out below and the other
  // still shows.
  if (incomingBindings.length + outgoingBindings.length === 0) {
    return <PanelHint icon={<Activity />} text={t('ide.bottomPanel.noBindings')} />;
  }
  // Edges carry only pod keys, so the model is looked up for each row. A pod that getPodInfo
  // doesn't know, or one without a model, is shown by its short key alone.
  const otherPod = (podKey: string) => {
    const model = getPodInfo(podKey)?.model;
    return (
      <span>
        <span className="font-mono">{getShortPodKey(podKey)}</span>
        {model && <span className="text-muted-foreground"> ({model})</span>}
      </span>
    );
  };
  const thisPod = <span className="text-muted-foreground">{t('ide.bottomPanel.currentPod')}</span>;
  return (
    <div className="flex flex-col gap-3 p-3">
      {incomingBindings.length > 0 && (
        <Bindings
          icon={<ArrowDownLeft className="text-success" />}
          title={`${t('ide.bottomPanel.incomingBindings')} (${incomingBindings.length})`}
        >
          {incomingBindings.map(({ id, source, status }) => (
            <Binding key={id} status={status}>
              {otherPod(source)}
              <ArrowRight className="size-3.5 shrink-0 text-success" />
              {thisPod}
            </Binding>
          ))}
        </Bindings>
      )}
      {outgoingBindings.length > 0 && (
        <Bindings
          icon={<ArrowUpRight className="text-info" />}
          title={`${t('ide.bottomPanel.outgoingBindings')} (${outgoingBindings.length})`}
        >
          {outgoingBindings.map(({ id, target, status }) => (
            <Binding key={id} status={status}>
              {thisPod}
              <ArrowRight className="size-3.5 shrink-0 text-info" />
              {otherPod(target)}
            </Binding>
          ))}
        </Bindings>
      )}
    </div>
  );
}

function Bindings({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) {
  return (
    <section>
      <h3 className="flex items-center gap-1.5 pb-1 font-medium text-xs [&>svg]:size-3.5">
        {icon}
        {title}
      </h3>
      <ul>{children}</ul>
    </section>
  );
}

/**
 * Only the exact status 'active' gets the success tone. Every other value, a missing status
 * included, is drawn as a warning.
 */
function Binding({ status, children }: { status: string | undefined; children: ReactNode }) {
  return (
    <li className="flex h-8 items-center gap-2">
      {children}
      <StateTag tone={status === 'active' ? 'success' : 'warning'} className="ml-auto shrink-0">
        {status}
      </StateTag>
    </li>
  );
}
