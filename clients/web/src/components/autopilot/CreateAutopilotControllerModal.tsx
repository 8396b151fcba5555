// The dialog that starts an autopilot on a pod.

export interface CreateAutopilotControllerModalProps {
  open: boolean;
  onClose: () => void;
  podKey: string;
  podTitle?: string;
  className?: string;
}

export function CreateAutopilotControllerModal(_props: CreateAutopilotControllerModalProps): React.ReactNode {
  return null;
}
