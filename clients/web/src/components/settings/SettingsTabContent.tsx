// The settings tab at an address.
import type { ReactNode } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { AGENT_TAB, type SettingsLocation } from './settings-location.ts';
import { SETTINGS_TABS } from './settings-tabs.tsx';

/** The table's entry for an address. An unknown tab is the scope's general one. */
function resolveSettingsTab({ scope, tab }: SettingsLocation): { id: string; agentSlug?: string } {
  if (scope === 'personal' && tab.startsWith(AGENT_TAB)) {
    return { id: AGENT_TAB, agentSlug: tab.slice(AGENT_TAB.length) };
  }
  return { id: Object.hasOwn(SETTINGS_TABS[scope], tab) ? tab : 'general' };
}

export function SettingsTabContent(location: SettingsLocation): ReactNode {
  const t = useTranslations();
  const userId = useCurrentUser()?.id;
  const { id, agentSlug } = resolveSettingsTab(location);
  const Tab = SETTINGS_TABS[location.scope][id]?.content;
  if (!Tab) return null;
  // By user: another account that signs in must not see the state of the former one.
  return <Tab key={userId} t={t} agentSlug={agentSlug} />;
}
