// The settings side panel: switches between the user's and the organisation's settings and lists their tabs.
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useEffect, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { type AgentRecord, listAgents } from '@/lib/agents/agent-client.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { AGENT_GROUP, type SettingsEntry, settingsEntries } from './settings-entries.ts';
import { AGENT_TAB, readSettingsLocation, type SettingsScope, settingsRoute } from './settings-location.ts';

/**
 * Builds the settings navigation from the address: readSettingsLocation yields scope and tab,
 * settingsEntries turns scope, role and agents into entries, and a click pushes a new route
 * instead of storing a selection. The state held here is whether the agent group is open, which
 * also drives the fetch in useAgents. Entries with children become an EntryGroup, the others an
 * EntryRow. This constant gives useAgents one lasting empty list, so renders without data do not
 * each create a new array.
 */
const NO_AGENTS: readonly AgentRecord[] = [];

/** The agents of an organisation, fetched again whenever their group is opened. */
function useAgents(slug: string | undefined, areShown: boolean): readonly AgentRecord[] {
  // areShown is only a dependency: neither the fetch nor enabled tests it, so the agents are also
  // requested while their group is closed.
  const { data } = useAsyncData(
    async () => {
      // The empty string only satisfies the parameter's type, since enabled holds the fetch back
      // until there is a slug.
      const { builtin_agents, custom_agents } = await listAgents(slug ?? '');
      // Built-in agents come first, and custom ones follow in the order received.
      return [...builtin_agents, ...custom_agents];
    },
    [slug, areShown],
    {
      enabled: slug !== undefined,
      keepPreviousData: true,
      // The group offers no retry of its own.
      renewal: { onReturn: true },
      onError: (error) => console.error('Failed to fetch agents:', error),
    },
  );
  return data ?? NO_AGENTS;
}

export default function SettingsSidebarContent({ className }: { className?: string }) {
  const t = useTranslations();
  const router = useRouter();
  const { scope, tab } = readSettingsLocation(usePathname(), useSearchParams());
  const organization = useCurrentOrg();
  // AGENT_TAB is a prefix that the tabs of agents share; what follows it names the agent.
  const onAgentTab = tab.startsWith(AGENT_TAB);
  // The initial value opens the group at once if the page starts on an agent's tab. This state
  // belongs to the AGENT_GROUP entry; a group with another id is drawn closed.
  const [agentsShown, setAgentsShown] = useState(onAgentTab);
  const agents = useAgents(organization?.slug, agentsShown);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change to an agent's tab opens the group again
  useEffect(() => {
    // This only opens the group, so leaving for another tab keeps it as the user had it. With tab
    // among the dependencies, a move from one agent to another also opens a group that was folded
    // by hand, although onAgentTab stays true.
    if (onAgentTab) setAgentsShown(true);
  }, [tab, onAgentTab]);

  // A route needs the organisation's slug, so without an organisation a click does nothing.
  const open = (nextScope: SettingsScope, nextTab: string) => {
    if (organization) router.push(settingsRoute(organization.slug, { scope: nextScope, tab: nextTab }));
  };
  const entries = settingsEntries(scope, { role: organization?.role, agents });

  // Switching scope goes to 'general' because the current tab need not exist in the other scope.
  // The single TabsContent takes the current scope as its value, so it is the active panel in
  // both.
  return (
    <Tabs
      value={scope}
      onValueChange={(next) => open(next as SettingsScope, 'general')}
      className={cn('flex h-full flex-col p-2', className)}
    >
      <TabsList className="w-full shrink-0">
        <TabsTrigger value="personal">{t('ide.sidebar.settings.scopePersonal')}</TabsTrigger>
        <TabsTrigger value="organization">{t('ide.sidebar.settings.scopeOrg')}</TabsTrigger>
      </TabsList>
      <TabsContent value={scope} className="flex min-h-0 flex-1 flex-col gap-2">
        <nav
          aria-label={t('ide.activities.settings')}
          className="flex min-h-0 flex-1 flex-col gap-1 overflow-y-auto"
        >
          {entries.map((entry) =>
            entry.children ? (
              <EntryGroup
                key={entry.id}
                entry={entry}
                tab={tab}
                open={entry.id === AGENT_GROUP && agentsShown}
                onToggle={() => setAgentsShown(!agentsShown)}
                onChoose={(id) => open(scope, id)}
                t={t}
              />
            ) : (
              <EntryRow
                key={entry.id}
                entry={entry}
                current={entry.id === tab}
                onChoose={() => open(scope, entry.id)}
                t={t}
              />
            ),
          )}
        </nav>
        {scope === 'organization' && organization && (
          <footer className="border-t px-2 pt-2">
            <p className="text-muted-foreground text-xs">{t('ide.sidebar.settings.currentOrg')}</p>
            <p className="truncate font-medium">{organization.name}</p>
            <p className="truncate text-muted-foreground text-xs">/{organization.slug}</p>
          </footer>
        )}
      </TabsContent>
    </Tabs>
  );
}

interface EntryProps {
  entry: SettingsEntry;
  t: Translator;
}

/**
 * A ready label wins, then labelKey, then the id itself as the translation key: an entry with only
 * the id 'general' gives t('general'). Because of ??, an empty label is kept and does not fall
 * through.
 */
function labelOf(entry: SettingsEntry, t: Translator): string {
  return entry.label ?? t(entry.labelKey ?? entry.id);
}

/**
 * Serves both top-level entries and the children of a group, which pass 'ml-4' to be indented. The
 * current row is marked by its look and, for assistive technology, by aria-current.
 */
function EntryRow({
  entry,
  t,
  current,
  onChoose,
  className,
}: EntryProps & { current: boolean; onChoose: () => void; className?: string }) {
  const { icon: Icon } = entry;
  return (
    <button
      type="button"
      aria-current={current ? 'page' : undefined}
      onClick={onChoose}
      className={cn(rowLook, current && chosenRowLook, className)}
    >
      <Icon />
      <span className="truncate">{labelOf(entry, t)}</span>
    </button>
  );
}

/**
 * The parent owns the open state. The heading only toggles it and does not navigate; the child
 * rows report their id through onChoose.
 */
function EntryGroup({
  entry,
  t,
  tab,
  open,
  onToggle,
  onChoose,
}: EntryProps & { tab: string; open: boolean; onToggle: () => void; onChoose: (id: string) => void }) {
  const { icon: Icon, children = [] } = entry;
  // Gives the heading a heavier font, which shows where the current tab is even while the group is
  // folded.
  const holdsCurrent = children.some((child) => child.id === tab);
  const Chevron = open ? ChevronDown : ChevronRight;
  return (
    <>
      <button
        type="button"
        aria-expanded={open}
        onClick={onToggle}
        className={cn(rowLook, holdsCurrent && 'font-medium')}
      >
        <Icon />
        <span className="min-w-0 flex-1 truncate">{labelOf(entry, t)}</span>
        <Chevron />
      </button>
      {open &&
        children.map((child) => (
          <EntryRow
            key={child.id}
            entry={child}
            current={child.id === tab}
            onChoose={() => onChoose(child.id)}
            className="ml-4"
            t={t}
          />
        ))}
    </>
  );
}
