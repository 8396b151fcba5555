// What the settings side panel lists for each scope, from the table of tabs.
import { Bot, type LucideIcon } from 'lucide-react';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { AGENT_TAB, type SettingsScope } from './settings-location.ts';
import { SETTINGS_TABS } from './settings-tabs.tsx';

export interface SettingsEntry {
  id: string;
  icon: LucideIcon;
  /** A catalog key, unless there is a `label`. */
  labelKey?: string;
  label?: string;
  /** An entry with children opens and closes them instead of showing a page. */
  children?: SettingsEntry[];
}

export const AGENT_GROUP = 'agent-config';

export function settingsEntries(
  scope: SettingsScope,
  { role, agents }: { role?: string; agents: readonly AgentRecord[] },
): SettingsEntry[] {
  const isAdministrator = role === 'owner' || role === 'admin';
  return Object.entries(SETTINGS_TABS[scope]).flatMap(([id, { entry }]): SettingsEntry[] => {
    if (!entry || (entry.forAdministrators && !isAdministrator)) return [];
    const { icon, labelKey } = entry;
    if (id !== AGENT_TAB) return [{ id, icon, labelKey }];
    const children = agents.map(({ slug, name }) => ({ id: AGENT_TAB + slug, label: name, icon: Bot }));
    return [{ id: AGENT_GROUP, icon, labelKey, children }];
  });
}
