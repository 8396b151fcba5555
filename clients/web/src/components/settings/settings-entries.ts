// The tabs that the settings side panel lists for each scope.
import {
  BarChart3,
  Bell,
  Bot,
  CreditCard,
  GitBranch,
  Key,
  LifeBuoy,
  type LucideIcon,
  Puzzle,
  Settings,
  Sparkles,
  Users,
} from 'lucide-react';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { AGENT_TAB } from './settings-location.ts';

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

const tab = (id: string, name: string, icon: LucideIcon): SettingsEntry => ({
  id,
  labelKey: `ide.sidebar.settings.tabs.${name}`,
  icon,
});
const personalTab = (id: string, name: string, icon: LucideIcon): SettingsEntry => ({
  id,
  labelKey: `settings.personal.tabs.${name}`,
  icon,
});

/** Only owners and administrators see the organisation's token usage. */
export function organizationEntries(role: string | undefined): SettingsEntry[] {
  const isAdministrator = role === 'owner' || role === 'admin';
  return [
    tab('general', 'general', Settings),
    tab('members', 'members', Users),
    tab('extensions', 'extensions', Puzzle),
    tab('api-keys', 'apiKeys', Key),
    ...(isAdministrator ? [tab('usage', 'usage', BarChart3)] : []),
    tab('billing', 'billing', CreditCard),
  ];
}

export function personalEntries(agents: readonly AgentRecord[]): SettingsEntry[] {
  return [
    tab('general', 'general', Settings),
    personalTab('git', 'git', GitBranch),
    {
      ...personalTab(AGENT_GROUP, 'agentConfig', Sparkles),
      children: agents.map(({ slug, name }) => ({ id: AGENT_TAB + slug, label: name, icon: Bot })),
    },
    personalTab('notifications', 'notifications', Bell),
    personalTab('support', 'support', LifeBuoy),
  ];
}
