// What the user tells a pod's agent.
import { relayPool } from '@/lib/relay/relay-pool.ts';

export type AcpRelayCommand =
  | { type: 'prompt'; prompt: string }
  | { type: 'interrupt' }
  | { type: 'permission_response'; requestId: string; approved: boolean; updatedInput?: object }
  | { type: 'set_permission_mode'; mode: string };

/** Gives whether the command is on its way. One that is not has reached nobody, and nothing sends it later. */
export async function sendToAgent(podKey: string, command: AcpRelayCommand): Promise<boolean> {
  return relayPool.isConnected(podKey) && relayPool.sendAcpCommand(podKey, command);
}

/** Settles when the pod's relay has got the prompt, however long the line is away. Rejects when it may be lost. */
export async function promptAgent(podKey: string, prompt: string): Promise<void> {
  const command: AcpRelayCommand = { type: 'prompt', prompt };
  if (relayPool.isConnected(podKey) && (await relayPool.deliverAcpCommand(podKey, command))) return;
  throw new Error(`The agent of ${podKey} has not confirmed a prompt`);
}
