// One table of settings tabs. Owners of a tab put it here; a large one loads when first opened (`onDemand`).
import type { ComponentType, ReactNode } from 'react';
import { NotYetPanel } from '@/components/shell/NotYetPanel.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { PersonalGeneralSettings } from './PersonalGeneralSettings.tsx';
import { AGENT_TAB, type SettingsLocation, type SettingsScope } from './settings-location.ts';

/** What a tab gets; each takes what it needs. */
export interface SettingsTabProps {
  /** The translator over the whole catalog. */
  t: Translator;
  /** The agent, on the tab of its configuration. */
  agentSlug?: string;
}

/** The title of a tab that this version doesn't have yet, as a catalog key. */
type MissingTab = string;

const TABS: Readonly<
  Record<SettingsScope, Readonly<Record<string, ComponentType<SettingsTabProps> | MissingTab>>>
> = {
  personal: {
    general: PersonalGeneralSettings,
    git: onDemand(() => import('./git/GitSettingsContent.tsx'), <CenteredSpinner className="h-60" />),
    'agent-credentials': onDemand(
      () => import('./agents/AgentCredentialsSettings.tsx'),
      <CenteredSpinner className="h-60" />,
    ),
    notifications: onDemand(
      () => import('./notifications/PersonalNotificationsSettings.tsx'),
      <CenteredSpinner className="h-60" />,
    ),
    support: 'settings.personal.tabs.support',
    [AGENT_TAB]: onDemand(() => import('./agents/AgentConfigPage.tsx'), <CenteredSpinner className="h-60" />),
  },
  organization: {
    general: 'ide.sidebar.settings.tabs.general',
    members: 'ide.sidebar.settings.tabs.members',
    extensions: onDemand(
      () => import('@/components/extensions/settings/ExtensionsSettings.tsx'),
      <CenteredSpinner className="h-60" />,
    ),
    runners: onDemand(
      () => import('@/components/runners/settings/RunnersSettings.tsx'),
      <CenteredSpinner className="h-60" />,
    ),
    'api-keys': 'ide.sidebar.settings.tabs.apiKeys',
    billing: onDemand(
      () => import('@/components/billing/BillingSettings.tsx'),
      <CenteredSpinner className="h-60" />,
    ),
    usage: 'ide.sidebar.settings.tabs.usage',
  },
};

/** Which entry of the table a tab shows: an unknown tab is the scope's general one. */
export function resolveSettingsTab({ scope, tab }: SettingsLocation): { id: string; agentSlug?: string } {
  if (scope === 'personal' && tab.startsWith(AGENT_TAB)) {
    return { id: AGENT_TAB, agentSlug: tab.slice(AGENT_TAB.length) };
  }
  return { id: Object.hasOwn(TABS[scope], tab) ? tab : 'general' };
}

export function SettingsTabContent(location: SettingsLocation): ReactNode {
  const t = useTranslations();
  const { id, agentSlug } = resolveSettingsTab(location);
  const Tab = TABS[location.scope][id];
  if (!Tab) return null;
  if (typeof Tab === 'string') return <NotYetPanel title={t(Tab)} />;
  return <Tab t={t} agentSlug={agentSlug} />;
}
