// The canvas of the mesh: runners with their pods, and the bindings between the pods.
import type { CachedMeshTopology } from '@corvantile/state/mesh/mesh-records.ts';
import {
  Background,
  Controls,
  type EdgeTypes,
  MiniMap,
  type NodeTypes,
  type OnEdgesChange,
  type OnNodesChange,
  ReactFlow,
} from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import '@/components/ui/graph-canvas.css';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useHasWidth } from '@/components/ui/use-has-width.ts';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { readTopology, useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { PodContextMenu } from '../PodContextMenu.tsx';
import { BindingEdge } from './BindingEdge.tsx';
import { type BindingCanvasEdge, FIT, type MeshCanvasNode } from './mesh-layout.ts';
import { PodNode } from './PodNode.tsx';
import { RunnerGroupNode } from './RunnerGroupNode.tsx';
import { layoutOf, renewNodes } from './steady-canvas.ts';

// Constants: new objects would make the canvas render everything again.
const nodeTypes: NodeTypes = { pod: PodNode, runnerGroup: RunnerGroupNode };
/**
 * The keys must equal the `type` of the nodes and edges in the layout, as React Flow picks the
 * component by it.
 */
const edgeTypes: EdgeTypes = { binding: BindingEdge };

const MINIMAP_COLORS: Readonly<Record<string, string>> = {
  running: 'var(--success)',
  initializing: 'var(--warning)',
  failed: 'var(--destructive)',
};

/**
 * The group is ruled out first, because only pod nodes have `data.pod`. A status without a colour
 * of its own, such as a completed pod's, is drawn in the muted one.
 */
function minimapColor(node: MeshCanvasNode): string {
  if (node.type === 'runnerGroup') return 'var(--canvas-group)';
  return MINIMAP_COLORS[node.data.pod.status] ?? 'var(--muted-foreground)';
}

/**
 * Climbs to the wrapper that React Flow puts around a node of type `pod`; its `data-id` is the
 * node's id, which therefore has to be the pod's key. Outside of a pod the key is undefined and
 * nothing matches. The topology is read at the time of the call, so the function needs no props
 * and can stay outside of the component.
 */
function podAt(element: Element) {
  const podKey = element.closest('.react-flow__node-pod')?.getAttribute('data-id');
  return readTopology()?.nodes.find(({ pod_key }) => pod_key === podKey);
}

/** Stores the changes that outlive the canvas: positions and the selection. */
function keepChanges(changes: Parameters<OnNodesChange<MeshCanvasNode>>[0]): void {
  const { selectNode, updateNodePosition } = useMeshStore.getState();
  // Positions on the way of a drag are skipped; only the one where it ends is stored.
  for (const { id, position, dragging } of changes.getByType('position')) {
    if (!dragging && position) updateNodePosition(id, position);
  }
  // Going from pod A to pod B can report A as deselected and B as selected: B is stored. Only
  // deselections store null, and changes without any selection, such as a move, leave the stored
  // one alone.
  const selections = changes.getByType('select');
  if (selections.length > 0) selectNode(selections.find(({ selected }) => selected)?.id ?? null);
}

/** The texts for assistive technology. */
function useCanvasTexts() {
  const t = useTranslations('mesh.page');
  return useMemo(
    () => ({
      'node.a11yDescription.default': t('nodeKeys'),
      'edge.a11yDescription.default': t('connectionKeys'),
      'controls.zoomIn.ariaLabel': t('zoomIn'),
      'controls.zoomOut.ariaLabel': t('zoomOut'),
      'controls.fitView.ariaLabel': t('fit'),
    }),
    [t],
  );
}

/** The overview in the corner is smaller where it would cover much of the canvas. */
const MIN_WIDTH_WITH_LARGE_OVERVIEW = 640;
/**
 * Used below the minimum width; above it, no style is passed and the overview keeps its default
 * size.
 */
const SMALL_OVERVIEW = { width: 100, height: 75 };

export interface MeshTopologyProps {
  topology: CachedMeshTopology;
  /** The user has moved or zoomed the view. */
  onViewMoved: () => void;
}

/**
 * React Flow draws the nodes and edges held in this state. New topologies and the stored selection
 * flow into it through the effects, and the user's changes through the callbacks, which also store
 * what must last.
 */
export function MeshTopology({ topology, onViewMoved }: MeshTopologyProps) {
  const [nodes, setNodes] = useState<MeshCanvasNode[]>([]);
  const [edges, setEdges] = useState<BindingCanvasEdge[]>([]);
  const selectedNode = useMeshStore((state) => state.selectedNode);
  const canvas = useRef<HTMLDivElement>(null);
  useKeptFocus(canvas);
  const isOverviewLarge = useHasWidth(canvas, MIN_WIDTH_WITH_LARGE_OVERVIEW);
  const texts = useCanvasTexts();

  // Positions and selection are read from the store without subscribing: as dependencies they
  // would cause a new layout after every move or click.
  useEffect(() => {
    const { nodePositions, selectedNode: selected } = useMeshStore.getState();
    const layout = layoutOf(topology, nodePositions);
    setNodes((drawn) => renewNodes(drawn, layout.nodes, selected));
    setEdges((drawn) => {
      // The selection of edges exists only in this state, so it is carried over by id to the new
      // edges.
      const isSelected = new Set(drawn.filter((edge) => edge.selected).map(({ id }) => id));
      return layout.edges.map((edge) => ({ ...edge, selected: isSelected.has(edge.id) }));
    });
  }, [topology]);

  // Covers a selection made outside of the canvas. The drawn nodes are passed as the new ones too,
  // so no layout is calculated.
  useEffect(() => {
    setNodes((drawn) => renewNodes(drawn, drawn, selectedNode));
  }, [selectedNode]);

  const onNodesChange = useCallback<OnNodesChange<MeshCanvasNode>>((changes) => {
    setNodes((drawn) => changes.applyTo(drawn));
    keepChanges(changes);
  }, []);
  const onEdgesChange = useCallback<OnEdgesChange<BindingCanvasEdge>>(
    (changes) => setEdges((drawn) => changes.applyTo(drawn)),
    [],
  );
  // React Flow passes no event for moves made by code, such as fitting the view at the start;
  // these don't count as the user's.
  const onMoveStart = useCallback((event: unknown) => event && onViewMoved(), [onViewMoved]);

  // The keys for deleting and for selecting several are switched off: Backspace would otherwise
  // take a pod off the canvas while it still exists, and the store holds just one selected node.
  return (
    <PodContextMenu podAt={podAt}>
      <div ref={canvas} tabIndex={-1} className="size-full outline-none">
        <ReactFlow
          aria-label="Mesh"
          ariaLabelConfig={texts}
          nodes={nodes}
          edges={edges}
          nodeTypes={nodeTypes}
          edgeTypes={edgeTypes}
          onNodesChange={onNodesChange}
          onEdgesChange={onEdgesChange}
          onMoveStart={onMoveStart}
          fitView
          fitViewOptions={FIT}
          minZoom={0.1}
          maxZoom={2}
          nodesConnectable={false}
          deleteKeyCode={null}
          selectionKeyCode={null}
          multiSelectionKeyCode={null}
        >
          <Background gap={12} size={1} />
          <Controls showInteractive={false} fitViewOptions={FIT} />
          <MiniMap
            zoomable
            pannable
            nodeColor={minimapColor}
            style={isOverviewLarge ? undefined : SMALL_OVERVIEW}
          />
        </ReactFlow>
      </div>
    </PodContextMenu>
  );
}
