// The label and the colour for each status of a pod, of its agent and of a binding.

import { Hourglass, type LucideIcon, Pause, Play } from 'lucide-react';
import { TONES, type ToneLook } from '@/theme/tones.ts';

export interface PodStatusInfo extends ToneLook {
  label: string;
}

export interface AgentStatusInfo extends PodStatusInfo {
  icon: LucideIcon;
}

export interface BindingStatusInfo {
  label: string;
  /** A CSS colour, for the line between two pods. */
  lineColor: string;
}

/**
 * Both a row of the table and the fallback for pods, so an unknown status such as 'completed'
 * looks exactly like an ended pod.
 */
const TERMINATED: PodStatusInfo = { label: 'Terminated', ...TONES.neutral };
const POD_STATUS: Readonly<Record<string, PodStatusInfo>> = {
  initializing: { label: 'Initializing', ...TONES.info },
  running: { label: 'Running', ...TONES.success },
  paused: { label: 'Paused', ...TONES.warning },
  terminated: TERMINATED,
  failed: { label: 'Failed', ...TONES.destructive },
};

const IDLE: AgentStatusInfo = { label: 'Idle', ...TONES.neutral, icon: Pause };
const AGENT_STATUS: Readonly<Record<string, AgentStatusInfo>> = {
  executing: { label: 'Executing', ...TONES.success, icon: Play },
  waiting: { label: 'Waiting for Input', ...TONES.warning, icon: Hourglass },
  idle: IDLE,
};

/**
 * Also the fallback for bindings: unlike an unknown pod status, which counts as ended, an unknown
 * or absent binding status is drawn as active.
 */
const ACTIVE: BindingStatusInfo = { label: 'Active', lineColor: 'var(--success)' };
const BINDING_STATUS: Readonly<Record<string, BindingStatusInfo>> = {
  active: ACTIVE,
  pending: { label: 'Pending', lineColor: 'var(--warning)' },
  revoked: { label: 'Revoked', lineColor: 'var(--destructive)' },
  expired: { label: 'Expired', lineColor: 'var(--muted-foreground)' },
};

/**
 * Returns the row of the table itself, not a copy. Callers with the same status share one object,
 * so they must not change it.
 */
function lookUp<Info>(
  table: Readonly<Record<string, Info>>,
  status: string | undefined,
  otherwise: Info,
): Info {
  // A plain object also inherits names such as 'toString', and indexing it with one would give a
  // function instead of a row. The check for own keys sends those to `otherwise`, together with an
  // absent status.
  return (status && Object.hasOwn(table, status) && table[status]) || otherwise;
}

export function getPodStatusInfo(status: string | undefined): PodStatusInfo {
  return lookUp(POD_STATUS, status, TERMINATED);
}

export function getAgentStatusInfo(agentStatus: string | undefined): AgentStatusInfo {
  return lookUp(AGENT_STATUS, agentStatus, IDLE);
}

export function getBindingStatusInfo(status: string | undefined): BindingStatusInfo {
  return lookUp(BINDING_STATUS, status, ACTIVE);
}
