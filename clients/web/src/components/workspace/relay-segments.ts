// The two segments of a pane's connection, from this window to the relay and from the relay to the runner, with the status
// of each.
import type { RelayStatus } from '@/lib/relay/relay-types.ts';

export type SegmentStatus = 'ok' | 'connecting' | 'warning' | 'unknown';

export interface RelaySegments {
  webRelay: SegmentStatus;
  relayRunner: SegmentStatus;
}

const SEVERITY: Readonly<Record<SegmentStatus, number>> = { warning: 3, connecting: 2, unknown: 1, ok: 0 };

export function deriveSegments(status: RelayStatus, isRunnerDisconnected: boolean): RelaySegments {
  if (status === 'connected') return { webRelay: 'ok', relayRunner: isRunnerDisconnected ? 'warning' : 'ok' };
  return { webRelay: status === 'connecting' ? 'connecting' : 'warning', relayRunner: 'unknown' };
}

export function worstStatus(a: SegmentStatus, b: SegmentStatus): SegmentStatus {
  return SEVERITY[b] > SEVERITY[a] ? b : a;
}

// Keys of the catalog's group "relayStatus".

export function webRelayTooltipKey(status: RelayStatus): RelayStatus {
  return status;
}

export function relayRunnerTooltipKey(status: RelayStatus, isRunnerDisconnected: boolean): string {
  if (status !== 'connected') return 'unknown';
  return isRunnerDisconnected ? 'disconnected' : 'connected';
}
