// The settings tabs, in one table: what each shows and how the side panel lists it. All but the first load when they are
// opened.
import {
  BarChart3,
  Bell,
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
import type { ComponentType } from 'react';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { PersonalGeneralSettings } from './PersonalGeneralSettings.tsx';
import { AGENT_TAB, type SettingsScope } from './settings-location.ts';

/** The props of every tab. */
export interface SettingsTabProps {
  /** The translator over the whole catalog. */
  t: Translator;
  /** The agent, on the tab of its configuration. */
  agentSlug?: string;
}

function tab(load: () => Promise<{ default: ComponentType<SettingsTabProps> }>) {
  return onDemand(
    async () => ({ default: asScreen((await load()).default) }),
    <CenteredSpinner className="h-60" />,
  );
}

interface SettingsTab {
  content: ComponentType<SettingsTabProps>;
  /** How the side panel lists the tab. Without it, only an address leads there. */
  entry?: {
    icon: LucideIcon;
    labelKey: string;
    /** Owners and administrators alone are offered it. */
    forAdministrators?: boolean;
  };
}

/** By the id in the tab's address. The side panel keeps the order. */
export const SETTINGS_TABS: Readonly<Record<SettingsScope, Readonly<Record<string, SettingsTab>>>> = {
  personal: {
    general: {
      content: PersonalGeneralSettings,
      entry: { icon: Settings, labelKey: 'ide.sidebar.settings.tabs.general' },
    },
    git: {
      content: tab(() => import('./git/GitSettingsContent.tsx')),
      entry: { icon: GitBranch, labelKey: 'settings.personal.tabs.git' },
    },
    // One tab for each agent; the agent's slug follows the id.
    [AGENT_TAB]: {
      content: tab(() => import('./agents/AgentConfigPage.tsx')),
      entry: { icon: Sparkles, labelKey: 'settings.personal.tabs.agentConfig' },
    },
    notifications: {
      content: tab(() => import('./notifications/PersonalNotificationsSettings.tsx')),
      entry: { icon: Bell, labelKey: 'settings.personal.tabs.notifications' },
    },
    support: {
      content: tab(() => import('@/components/support/SupportSettings.tsx')),
      entry: { icon: LifeBuoy, labelKey: 'settings.personal.tabs.support' },
    },
    'agent-credentials': { content: tab(() => import('./agents/AgentCredentialsSettings.tsx')) },
  },
  organization: {
    general: {
      content: tab(() => import('@/components/organization/GeneralSettings.tsx')),
      entry: { icon: Settings, labelKey: 'ide.sidebar.settings.tabs.general' },
    },
    members: {
      content: tab(() => import('@/components/organization/members/MembersSettings.tsx')),
      entry: { icon: Users, labelKey: 'ide.sidebar.settings.tabs.members' },
    },
    extensions: {
      content: tab(() => import('@/components/extensions/settings/ExtensionsSettings.tsx')),
      entry: { icon: Puzzle, labelKey: 'ide.sidebar.settings.tabs.extensions' },
    },
    'api-keys': {
      content: tab(() => import('@/components/organization/api-keys/APIKeysSettings.tsx')),
      entry: { icon: Key, labelKey: 'ide.sidebar.settings.tabs.apiKeys' },
    },
    usage: {
      content: tab(() => import('@/components/usage/UsageSettings.tsx')),
      entry: { icon: BarChart3, labelKey: 'ide.sidebar.settings.tabs.usage', forAdministrators: true },
    },
    billing: {
      content: tab(() => import('@/components/billing/BillingSettings.tsx')),
      entry: { icon: CreditCard, labelKey: 'ide.sidebar.settings.tabs.billing' },
    },
    runners: { content: tab(() => import('@/components/runners/settings/RunnersSettings.tsx')) },
  },
};
