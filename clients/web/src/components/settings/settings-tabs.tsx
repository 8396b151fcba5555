// The table of settings tabs. All but the first load when they are opened.
import type { ComponentType, ReactNode } from 'react';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { asScreen } from '@/lib/saved-text/left-screen.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { PersonalGeneralSettings } from './PersonalGeneralSettings.tsx';
import { AGENT_TAB, type SettingsLocation, type SettingsScope } from './settings-location.ts';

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

const TABS: Readonly<Record<SettingsScope, Readonly<Record<string, ComponentType<SettingsTabProps>>>>> = {
  personal: {
    general: PersonalGeneralSettings,
    git: tab(() => import('./git/GitSettingsContent.tsx')),
    'agent-credentials': tab(() => import('./agents/AgentCredentialsSettings.tsx')),
    notifications: tab(() => import('./notifications/PersonalNotificationsSettings.tsx')),
    support: tab(() => import('@/components/support/SupportSettings.tsx')),
    [AGENT_TAB]: tab(() => import('./agents/AgentConfigPage.tsx')),
  },
  organization: {
    general: tab(() => import('@/components/organization/GeneralSettings.tsx')),
    members: tab(() => import('@/components/organization/members/MembersSettings.tsx')),
    extensions: tab(() => import('@/components/extensions/settings/ExtensionsSettings.tsx')),
    runners: tab(() => import('@/components/runners/settings/RunnersSettings.tsx')),
    'api-keys': tab(() => import('@/components/organization/api-keys/APIKeysSettings.tsx')),
    billing: tab(() => import('@/components/billing/BillingSettings.tsx')),
    usage: tab(() => import('@/components/usage/UsageSettings.tsx')),
  },
};

/** The table's entry for an address. An unknown tab is the scope's general one. */
export function resolveSettingsTab({ scope, tab }: SettingsLocation): { id: string; agentSlug?: string } {
  if (scope === 'personal' && tab.startsWith(AGENT_TAB)) {
    return { id: AGENT_TAB, agentSlug: tab.slice(AGENT_TAB.length) };
  }
  return { id: Object.hasOwn(TABS[scope], tab) ? tab : 'general' };
}

export function SettingsTabContent(location: SettingsLocation): ReactNode {
  const t = useTranslations();
  const userId = useCurrentUser()?.id;
  const { id, agentSlug } = resolveSettingsTab(location);
  const Tab = TABS[location.scope][id];
  if (!Tab) return null;
  // By user: another account that signs in must not see the state of the former one.
  return <Tab key={userId} t={t} agentSlug={agentSlug} />;
}
