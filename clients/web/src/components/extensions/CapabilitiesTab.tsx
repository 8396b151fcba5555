// The skills and MCP servers that agents get with a repository.
import { type ReactNode, useState } from 'react';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import type { InstalledMcpServer } from '@/lib/extensions/repository-mcp-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { AddMcpServerDialog } from './add/AddMcpServerDialog.tsx';
import { AddSkillDialog } from './add/AddSkillDialog.tsx';
import { EditMcpEnvVarsDialog } from './EditMcpEnvVarsDialog.tsx';
import { ExtensionSection } from './ExtensionSection.tsx';
import { McpServerCard, SkillCard } from './InstalledCard.tsx';
import { MCP_SERVERS, SKILLS } from './installed-kinds.ts';
import { type InstalledHandle, useInstalled } from './use-installed.ts';

/**
 * Keeps the state of both tabs in one place: a handle for each list, and which dialog is open. A
 * dialog reports success through the reload of its own list, so adding a skill does not load the
 * servers again.
 */
export function CapabilitiesTab({ repositoryId }: { repositoryId: number }) {
  const t = useTranslations();
  const { confirm, dialogProps } = useConfirmDialog();
  // Both handles get the same confirm function, so the one ConfirmDialog at the end of the tree
  // serves the two lists.
  const skills = useInstalled(t, repositoryId, SKILLS, confirm);
  const mcpServers = useInstalled(t, repositoryId, MCP_SERVERS, confirm);
  // The scope is also the open flag: undefined means closed, while "org" or "user" mounts the
  // dialog for that scope. Setting it back to undefined unmounts the dialog together with its
  // state.
  const [addingSkill, setAddingSkill] = useState<ExtensionScope>();
  const [addingServer, setAddingServer] = useState<ExtensionScope>();
  // The server object as it was in the list when its button was pressed. A reload replaces the
  // list but not this object, so the open dialog keeps its starting point.
  const [editing, setEditing] = useState<InstalledMcpServer>();
  // Slugs of both scopes together, so a skill that the organisation has also counts as installed
  // when the user adds one for themselves. With a and b in the first list and b and c in the
  // second, the set holds a, b and c. It is empty until the lists have arrived.
  const installedSlugs = new Set(
    [...(skills.lists?.org ?? []), ...(skills.lists?.user ?? [])].map(({ slug }) => slug),
  );

  return (
    <Tabs defaultValue="skills">
      <TabsList size="sm">
        <TabsTrigger value="skills">{t('extensions.skills')}</TabsTrigger>
        <TabsTrigger value="mcp">{t('extensions.mcpServers')}</TabsTrigger>
      </TabsList>
      <TabsContent value="skills" className="mt-4">
        <Sections
          installed={skills}
          emptyMessage={t('extensions.noSkillsInstalled')}
          onAdd={setAddingSkill}
          renderCard={(skill, actions) => <SkillCard key={skill.id} skill={skill} {...actions} />}
        />
      </TabsContent>
      <TabsContent value="mcp" className="mt-4">
        <Sections
          installed={mcpServers}
          emptyMessage={t('extensions.noMcpServersInstalled')}
          onAdd={setAddingServer}
          renderCard={(server, actions) => (
            <McpServerCard
              key={server.id}
              mcpServer={server}
              onEditEnvVars={() => setEditing(server)}
              {...actions}
            />
          )}
        />
      </TabsContent>
      {addingSkill && (
        <AddSkillDialog
          repositoryId={repositoryId}
          scope={addingSkill}
          installedSlugs={installedSlugs}
          onClose={() => setAddingSkill(undefined)}
          onInstalled={skills.reload}
        />
      )}
      {addingServer && (
        <AddMcpServerDialog
          repositoryId={repositoryId}
          scope={addingServer}
          onClose={() => setAddingServer(undefined)}
          onInstalled={mcpServers.reload}
        />
      )}
      {editing && (
        <EditMcpEnvVarsDialog
          repositoryId={repositoryId}
          mcpServer={editing}
          onClose={() => setEditing(undefined)}
          onUpdated={mcpServers.reload}
        />
      )}
      <ConfirmDialog {...dialogProps} />
    </Tabs>
  );
}

/**
 * Sections binds these to one item before it calls renderCard, so a card acts on its own item
 * without knowing the scope or the list it came from.
 */
interface CardActions {
  canManage: boolean;
  /**
   * The promise must be handed on, not dropped: the switch on the card waits for it.
   */
  onToggle: (isEnabled: boolean) => Promise<void>;
  onDelete: () => void;
}

interface SectionsProps<Item> {
  installed: InstalledHandle<Item>;
  emptyMessage: string;
  onAdd: (scope: ExtensionScope) => void;
  /**
   * The element needs its own key, because the results are placed in the list as they are.
   */
  renderCard: (item: Item, actions: CardActions) => ReactNode;
}

/** What is installed for the organisation, which only its admins can change, and for the user alone. */
function Sections<Item>({ installed, emptyMessage, onAdd, renderCard }: SectionsProps<Item>) {
  const t = useTranslations('extensions');
  // Undefined without a current organisation. The comparisons below then fail, and the
  // organisation's section is shown without its controls.
  const role = useCurrentOrg()?.role;
  const { lists, failure, reload, toggle, uninstall } = installed;
  // Without lists there is either a spinner or, after a failure, a way to try again. Past this
  // point both lists exist, which the lookup by scope below relies on.
  if (!lists) {
    if (!failure) return <CenteredSpinner className="h-40" />;
    return <ErrorState size="compact" title={failure} onRetry={reload} />;
  }
  // The const assertion keeps each scope a literal type. As a plain string it could neither index
  // the lists nor be passed to onAdd.
  const sections = [
    { scope: 'org', title: t('orgInstalled'), canManage: role === 'owner' || role === 'admin' },
    { scope: 'user', title: t('myInstalled'), canManage: true },
  ] as const;
  return (
    <div className="flex flex-col gap-4">
      {sections.map(({ scope, title, canManage }) => (
        <ExtensionSection
          key={scope}
          title={title}
          items={lists[scope]}
          emptyMessage={emptyMessage}
          canManage={canManage}
          onAdd={() => onAdd(scope)}
          addLabel={t('add')}
          renderCard={(item) =>
            renderCard(item, {
              canManage,
              // Passes on the promise of the handle, as CardActions requires.
              onToggle: (isEnabled) => toggle(item, isEnabled),
              onDelete: () => uninstall(item),
            })
          }
        />
      ))}
    </div>
  );
}
