// What the user tells a pod's agent.
import { relayPool } from '@/lib/relay/relay-pool.ts';

export type AcpRelayCommand =
  | { type: 'prompt'; prompt: string }
  | { type: 'interrupt' }
  | { type: 'permission_response'; requestId: string; approved: boolean; updatedInput?: object }
  | { type: 'set_permission_mode'; mode: string };

/** Returns whether the command was sent. If not, it has not reached the agent and is not sent later. */
export async function sendToAgent(podKey: string, command: AcpRelayCommand): Promise<boolean> {
  return relayPool.isConnected(podKey) && relayPool.sendAcpCommand(podKey, command);
}

/** Settles when the pod's relay has received the prompt, however long that takes. Rejects when it may be lost. */
export async function promptAgent(podKey: string, prompt: string): Promise<void> {
  const command: AcpRelayCommand = { type: 'prompt', prompt };
  if (relayPool.isConnected(podKey) && (await relayPool.deliverAcpCommand(podKey, command))) return;
  throw new Error(`The agent of ${podKey} has not confirmed a prompt`);
}
