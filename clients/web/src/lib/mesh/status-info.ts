// How the status of a pod, of its agent and of a binding is shown: one label and one colour each, everywhere.

import { Hourglass, type LucideIcon, Pause, Play } from 'lucide-react';

export interface PodStatusInfo {
  label: string;
  /** Classes of the text and of the background. */
  color: string;
  bgColor: string;
}

export interface AgentStatusInfo extends PodStatusInfo {
  dotColor: string;
  icon: LucideIcon;
}

export interface BindingStatusInfo {
  label: string;
  /** A CSS colour, for the line between two pods. */
  lineColor: string;
}

const GREEN = { color: 'text-success', bgColor: 'bg-success/15', dotColor: 'bg-success' };
const YELLOW = { color: 'text-warning', bgColor: 'bg-warning/15', dotColor: 'bg-warning' };
const GREY = {
  color: 'text-muted-foreground',
  bgColor: 'bg-muted-foreground/15',
  dotColor: 'bg-muted-foreground',
};

const TERMINATED: PodStatusInfo = { label: 'Terminated', color: GREY.color, bgColor: GREY.bgColor };
const POD_STATUS: Readonly<Record<string, PodStatusInfo>> = {
  initializing: { label: 'Initializing', color: 'text-info', bgColor: 'bg-info/15' },
  running: { label: 'Running', color: GREEN.color, bgColor: GREEN.bgColor },
  paused: { label: 'Paused', color: YELLOW.color, bgColor: YELLOW.bgColor },
  terminated: TERMINATED,
  failed: { label: 'Failed', color: 'text-destructive', bgColor: 'bg-destructive/15' },
};

const IDLE: AgentStatusInfo = { label: 'Idle', ...GREY, icon: Pause };
const AGENT_STATUS: Readonly<Record<string, AgentStatusInfo>> = {
  executing: { label: 'Executing', ...GREEN, icon: Play },
  waiting: { label: 'Waiting for Input', ...YELLOW, icon: Hourglass },
  idle: IDLE,
};

const ACTIVE: BindingStatusInfo = { label: 'Active', lineColor: 'var(--success)' };
const BINDING_STATUS: Readonly<Record<string, BindingStatusInfo>> = {
  active: ACTIVE,
  pending: { label: 'Pending', lineColor: 'var(--warning)' },
  revoked: { label: 'Revoked', lineColor: 'var(--destructive)' },
  expired: { label: 'Expired', lineColor: 'var(--muted-foreground)' },
};

function lookUp<Info>(
  table: Readonly<Record<string, Info>>,
  status: string | undefined,
  otherwise: Info,
): Info {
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
