// What is known about the pod of the active pane, in a strip along the bottom of the workspace.

export function BottomPanel(_props: { className?: string }): React.ReactNode {
  return null;
}
