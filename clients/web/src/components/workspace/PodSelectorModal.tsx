// Picks a running pod that has no pane yet. Closes only through a choice or Cancel, whose key is Escape.
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { useKnownPods } from '@/lib/pods/pod-store.ts';

/**
 * Lists the pods that can still be opened and hands the key of the chosen one to onSelect. The
 * dialog has no open state of its own: it is open for as long as it is rendered, so the caller
 * must remove it after onClose. A choice calls onSelect only, not onClose, so the caller has to
 * remove it then as well.
 */
export interface PodSelectorModalProps {
  openPodKeys: readonly string[];
  onSelect: (podKey: string) => void;
  onClose: () => void;
}

export function PodSelectorModal({ openPodKeys, onSelect, onClose }: PodSelectorModalProps) {
  // Both conditions must hold. With "a" and "b" running, "c" completed and openPodKeys holding
  // "a", only "b" is listed. An empty result shows the hint to create a pod.
  const pods = useKnownPods().filter((pod) => pod.status === 'running' && !openPodKeys.includes(pod.pod_key));
  // As "open" is constant, the only change the dialog can ask for is to close, so onClose can
  // ignore the value it is given.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        title="Select a Pod"
        description="Choose a running pod to open a terminal"
        className="max-w-md"
        onPointerDownOutside={(event) => event.preventDefault()}
      >
        <DialogBody className="max-h-80 overflow-y-auto px-4">
          {pods.length === 0 && (
            <EmptyState
              size="compact"
              title="No running pods available"
              description="Create a pod to start a terminal"
            />
          )}
          {pods.map((pod) => (
            <button
              key={pod.pod_key}
              type="button"
              onClick={() => onSelect(pod.pod_key)}
              className="focus-ring-inset block w-full rounded-md px-3 py-2 text-left hover:bg-accent"
            >
              <span className="flex items-baseline justify-between gap-3">
                <span className="truncate font-mono text-sm">{getPodDisplayName(pod)}</span>
                <span className="shrink-0 text-success text-xs">{pod.status}</span>
              </span>
              <span className="block truncate text-muted-foreground text-xs">
                Agent: {pod.agent_status}
                {pod.runner && ` • Runner: ${pod.runner.node_id}`}
              </span>
            </button>
          ))}
        </DialogBody>
        <DialogFooter>
          <Button variant="outline" className="w-full" onClick={onClose}>
            Cancel
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
