// One installed skill or MCP server with its actions.
import { ExternalLink, Settings2, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useAwaitedChoice } from '@/components/ui/use-awaited-choice.ts';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { InstalledMcpServer } from '@/lib/extensions/repository-mcp-client.ts';
import type { InstalledSkill } from '@/lib/extensions/repository-skill-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { commandLine, skillSourceLabel, transportLabel } from './extension-texts.ts';
import { serverName } from './installed-kinds.ts';

/**
 * Both kinds of card take these and spread them unchanged into InstalledCard, which alone decides
 * where they appear.
 */
interface Actions {
  canManage: boolean;
  /** Settles when the service has answered. */
  onToggle: (isEnabled: boolean) => Promise<void>;
  onDelete: () => void;
}

/**
 * The rest parameter gathers all props but the skill, so an action added to the interface reaches
 * InstalledCard without a change here.
 */
export function SkillCard({ skill, ...actions }: Actions & { skill: InstalledSkill }) {
  const t = useTranslations();
  return (
    <InstalledCard
      {...actions}
      name={skill.slug}
      isEnabled={skill.is_enabled}
      tags={
        <>
          <StateTag>{skillSourceLabel(skill.install_source, t)}</StateTag>
          {skill.pinned_version && <StateTag tone="info">v{skill.pinned_version}</StateTag>}
        </>
      }
    >
      {skill.source_url && (
        <WebLink
          address={skill.source_url}
          title={t('extensions.viewSource')}
          className="inline-flex max-w-full items-center gap-1.5 rounded-sm text-muted-foreground text-xs [a&]:hover:text-foreground [a&]:hover:underline"
        >
          <span className="min-w-0 truncate">{skill.source_url}</span>
          <ExternalLink className="size-3.5 shrink-0" />
        </WebLink>
      )}
    </InstalledCard>
  );
}

export interface McpServerCardProps extends Actions {
  mcpServer: InstalledMcpServer;
  onEditEnvVars: () => void;
}

export function McpServerCard({ mcpServer, onEditEnvVars, ...actions }: McpServerCardProps) {
  const t = useTranslations('extensions');
  // A server started by a command shows that command. When the command line comes out empty, its
  // address is shown instead, and with neither the line is left out.
  const preview = commandLine(mcpServer.command, mcpServer.args) || mcpServer.http_url;
  // The button for the variables is passed on only if the server has at least one. InstalledCard
  // places it among the controls, so it also needs canManage.
  return (
    <InstalledCard
      {...actions}
      name={serverName(mcpServer)}
      isEnabled={mcpServer.is_enabled}
      tags={<StateTag>{transportLabel(mcpServer.transport_type)}</StateTag>}
      more={
        Object.keys(mcpServer.env_vars).length > 0 && (
          <IconButton label={t('editEnvVars')} onClick={onEditEnvVars}>
            <Settings2 />
          </IconButton>
        )
      }
    >
      {preview && (
        <p className="truncate font-mono text-muted-foreground text-xs" title={preview}>
          {preview}
        </p>
      )}
    </InstalledCard>
  );
}

/**
 * The frame that both cards fill in: tags stand beside the name, and children below it. The rest
 * is the same for a skill and a server.
 */
interface InstalledCardProps extends Actions {
  name: string;
  isEnabled: boolean;
  tags: ReactNode;
  /** Before the switch. */
  more?: ReactNode;
  children: ReactNode;
}

function InstalledCard({
  name,
  isEnabled,
  tags,
  more,
  canManage,
  onToggle,
  onDelete,
  children,
}: InstalledCardProps) {
  const t = useTranslations('extensions');
  // Takes the state from the list together with the action that changes it. The switch shows the
  // value from here and not isEnabled itself, because a choice may still be waiting for its
  // answer. Meanwhile isAwaited marks the switch as busy.
  const enabled = useAwaitedChoice(isEnabled, onToggle);
  // An "li", because ExtensionSection puts the cards into its list. Without canManage the whole
  // group on the right is missing, including what was passed as more, and the card only informs.
  return (
    <li aria-label={name} className="flex items-center gap-4 px-4 py-2.5">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="min-w-0 truncate font-medium" title={name}>
            {name}
          </span>
          {tags}
        </div>
        {children}
      </div>
      {canManage && (
        <div className="flex shrink-0 items-center gap-2">
          {more}
          <Switch
            aria-label={`${t('toggleEnabled')}: ${name}`}
            aria-busy={enabled.isAwaited}
            checked={enabled.value}
            onCheckedChange={enabled.choose}
          />
          <IconButton label={t('uninstall')} onClick={onDelete}>
            <Trash2 />
          </IconButton>
        </div>
      )}
    </li>
  );
}
