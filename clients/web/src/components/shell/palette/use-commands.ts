// The fixed commands of the palette.
import {
  FolderGit2,
  LogOut,
  type LucideIcon,
  MessageSquare,
  Network,
  Plus,
  Server,
  Settings,
  SquareTerminal,
  Ticket,
} from 'lucide-react';
import { useMemo } from 'react';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { type ActivityId, useIDEStore } from '@/lib/layout/ide-store.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useOrganizationSlug } from '../use-organization-slug.ts';
import { useSignOut } from '../use-sign-out.ts';

/**
 * One row of the palette together with what it runs.
 */
export interface Command {
  /**
   * The React key of the row, so it must be unique within its group.
   */
  id: string;
  /**
   * Translated. It is also the row's value in the menu, so two commands must not share a label in
   * any language.
   */
  label: string;
  /**
   * Shown as the row's note but not matched: a word that should find the command has to be in the
   * keywords too.
   */
  description: string;
  icon: LucideIcon;
  /** Further words to match, most of them English. */
  keywords: string[];
  /**
   * Takes no arguments and returns nothing to wait for; signing out drops its promise with void.
   */
  action: () => void;
}

/** Catalog keys below "commandPalette": label and description. */
type Texts = [label: string, description: string];

/**
 * Builds both lists anew when the translator, the router, the sign-out function or the
 * organisation changes. The order within a list is the order of the rows while no text is typed.
 */
export function useCommands(t: Translator): { navigationCommands: Command[]; actionCommands: Command[] } {
  const router = useRouter();
  const signOut = useSignOut();
  const slug = useOrganizationSlug();

  // The actions close over router, slug and signOut, so each must stay in the dependencies; with
  // an old slug, a command would lead to the former organisation.
  return useMemo(() => {
    const command = (
      id: string,
      [label, description]: Texts,
      icon: LucideIcon,
      keywords: string[],
      action: () => void,
    ): Command => ({
      id,
      label: t(`commandPalette.${label}`),
      description: t(`commandPalette.${description}`),
      icon,
      keywords,
      action,
    });
    // Returns the function to run later, since it is called while the list is built. The path has
    // no leading slash: for the slug "acme", goTo('infra?tab=runners', 'infra') selects the
    // activity infra and then opens "/acme/infra?tab=runners".
    const goTo = (path: string, activity?: ActivityId) => () => {
      // Without an activity, the selected one isn't touched here and only the route changes.
      if (activity) useIDEStore.getState().setActiveActivity(activity);
      router.push(`/${slug}/${path}`);
    };

    // Repositories and runners are tabs of one page, so both commands select infra and differ in
    // the query alone.
    return {
      navigationCommands: [
        command(
          'nav-workspace',
          ['goToWorkspace', 'workspaceDescription'],
          SquareTerminal,
          ['terminal', 'pods', 'workspace'],
          goTo('workspace', 'workspace'),
        ),
        command(
          'nav-tickets',
          ['goToTickets', 'ticketsDescription'],
          Ticket,
          ['issues', 'tasks', 'kanban'],
          goTo('tickets', 'tickets'),
        ),
        command(
          'nav-mesh',
          ['goToMesh', 'meshDescription'],
          Network,
          // With the name from the activity bar, which differs from the label.
          ['topology', 'network', 'agents', t('ide.activities.mesh')],
          goTo('mesh', 'mesh'),
        ),
        command(
          'nav-channels',
          ['goToChannels', 'channelsDescription'],
          MessageSquare,
          ['chat', 'messages', 'collaboration', 'channels'],
          goTo('channels', 'channels'),
        ),
        command(
          'nav-infra-repositories',
          ['goToRepositories', 'repositoriesDescription'],
          FolderGit2,
          ['git', 'repos', 'code', 'infra'],
          goTo('infra?tab=repositories', 'infra'),
        ),
        command(
          'nav-infra-runners',
          ['goToRunners', 'runnersDescription'],
          Server,
          ['compute', 'resources', 'agents', 'infra'],
          goTo('infra?tab=runners', 'infra'),
        ),
        command(
          'nav-settings',
          ['goToSettings', 'settingsDescription'],
          Settings,
          ['config', 'preferences'],
          goTo('settings', 'settings'),
        ),
      ],
      actionCommands: [
        command(
          'action-new-pod',
          ['createNewPod', 'createPodDescription'],
          Plus,
          ['new', 'create', 'pod', 'terminal'],
          goTo('workspace'),
        ),
        command(
          'action-new-ticket',
          ['createNewTicket', 'createTicketDescription'],
          Plus,
          ['new', 'create', 'ticket', 'issue'],
          goTo('tickets'),
        ),
        command(
          'action-logout',
          ['signOut', 'signOutDescription'],
          LogOut,
          ['logout', 'signout', 'exit'],
          () => void signOut(),
        ),
      ],
    };
  }, [t, router, signOut, slug]);
}
