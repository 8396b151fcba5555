// Where the pod bottom panel of the workspace stands once this version has one.

export function BottomPanelSlot() {
  return null;
}
