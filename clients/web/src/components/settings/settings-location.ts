// The address of a settings tab: "/<org>/settings?scope=<scope>&tab=<tab>".

export type SettingsScope = 'personal' | 'organization';

export interface SettingsLocation {
  scope: SettingsScope;
  tab: string;
}

/** The prefix of an agent's tab; the agent's slug follows. */
export const AGENT_TAB = 'agents/';

export function readSettingsLocation(path: string, query: URLSearchParams): SettingsLocation {
  // Outside of an organisation, addresses such as "/settings/git" and "/support" show a personal tab on a page of its own.
  const [, root, page] = path.split('/');
  const ownPage = root === 'settings' ? page : root === 'support' ? root : undefined;
  const scope = query.get('scope') || 'personal';
  return {
    scope: scope === 'personal' ? 'personal' : 'organization',
    tab: query.get('tab') || ownPage || 'general',
  };
}

export function settingsRoute(slug: string, { scope, tab }: SettingsLocation): string {
  return `/${slug}/settings?scope=${scope}&tab=${tab}`;
}
