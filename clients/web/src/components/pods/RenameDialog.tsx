// Asks for a pod's display name.

export interface RenameDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  currentName: string;
  /** Gets the trimmed text; an empty one takes the name away. */
  onConfirm: (name: string) => void;
}

export function RenameDialog({ open }: RenameDialogProps): React.ReactNode {
  if (open) throw new Error("Pods can't be renamed yet.");
  return null;
}
