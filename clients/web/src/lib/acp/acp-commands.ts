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
