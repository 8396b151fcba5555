// The two lists of skill registries. Those of the platform can only be switched off; the organisation manages its own.
import { Globe, Lock, Plus, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { DeleteButton } from '@/components/ui/DeleteButton.tsx';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { SkillRegistry } from '@/lib/extensions/skill-registry-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { localMoment } from '@/lib/time/local-moment.ts';
import { accessLabel, syncTone } from './registry-looks.ts';

/**
 * Draws the platform's registries and the organisation's own as two cards of the same build. Both
 * pass their registries to `Rows`, which handles loading and emptiness and calls back for each
 * entry; the callback fills a `RegistryRow` with the tags and buttons of its list. Nothing is
 * fetched or stored here: sets of ids say which rows are busy or switched off, and clicks go out
 * through the callbacks.
 */
interface ListProps {
  t: Translator;
  /** Undefined while they load. */
  registries: readonly SkillRegistry[] | undefined;
}

export interface PlatformRegistriesListProps extends ListProps {
  /**
   * Ids of registries that are switched off. One that is missing from the set counts as enabled.
   */
  disabled: ReadonlySet<number>;
  /** The ids of those that are being switched. */
  toggling: ReadonlySet<number>;
  /**
   * `isDisabled` is the state the row has at the click, not the one wanted: a click on an enabled
   * registry 7 calls `onToggle(7, false)`.
   */
  onToggle: (id: number, isDisabled: boolean) => void;
}

/**
 * The button names the present state rather than what a click would do, and `aria-pressed` agrees
 * with it: pressed means enabled. It is locked while its own id is in `toggling`, and the other
 * rows stay usable.
 */
export function PlatformRegistriesList({
  t,
  registries,
  disabled,
  toggling,
  onToggle,
}: PlatformRegistriesListProps) {
  const text = (key: string) => t(`extensions.skillRegistries.${key}`);
  return (
    <Card flush title={text('platformSources')} description={text('platformSourcesDescription')}>
      <Rows registries={registries} emptyMessage={text('noPlatformSources')}>
        {(registry) => {
          const isDisabled = disabled.has(registry.id);
          return (
            <RegistryRow
              key={registry.id}
              registry={registry}
              t={t}
              isDimmed={isDisabled}
              tags={<StateTag>{text('platform')}</StateTag>}
              actions={
                <Button
                  size="sm"
                  variant={isDisabled ? 'outline' : 'secondary'}
                  aria-pressed={!isDisabled}
                  disabled={toggling.has(registry.id)}
                  onClick={() => onToggle(registry.id, isDisabled)}
                >
                  {text(isDisabled ? 'disabled' : 'enabled')}
                </Button>
              }
            />
          );
        }}
      </Rows>
    </Card>
  );
}

export interface OrgRegistriesListProps extends ListProps {
  /**
   * Ids, not a single flag, so that several registries can be synced at once, each with its own
   * spinning icon and locked button.
   */
  syncing: ReadonlySet<number>;
  deleting: ReadonlySet<number>;
  onSync: (id: number) => void;
  /**
   * Receives the whole registry, where `onSync` gets by with the id.
   */
  onDelete: (registry: SkillRegistry) => void;
  onAdd: () => void;
}

export function OrgRegistriesList({
  t,
  registries,
  syncing,
  deleting,
  onSync,
  onDelete,
  onAdd,
}: OrgRegistriesListProps) {
  const text = (key: string) => t(`extensions.skillRegistries.${key}`);
  return (
    <Card
      flush
      title={text('orgSources')}
      description={text('description')}
      actions={
        <Button size="sm" onClick={onAdd}>
          <Plus />
          {text('addSource')}
        </Button>
      }
    >
      <Rows registries={registries} emptyMessage={text('noSources')}>
        {(registry) => {
          // `github_pat` becomes `GITHUB PAT` and gets the lock. For `none` or an empty type there
          // is no label, and the row shows the globe and the text for public instead.
          const access = accessLabel(registry.auth_type);
          return (
            <RegistryRow
              key={registry.id}
              registry={registry}
              t={t}
              tags={
                <>
                  {registry.source_type && <StateTag>{registry.source_type}</StateTag>}
                  <StateTag icon={access ? <Lock /> : <Globe />}>{access ?? text('public')}</StateTag>
                </>
              }
              actions={
                <>
                  <IconButton
                    label={text('sync')}
                    disabled={syncing.has(registry.id)}
                    onClick={() => onSync(registry.id)}
                  >
                    <RefreshCw className={cn(syncing.has(registry.id) && 'animate-spin')} />
                  </IconButton>
                  <DeleteButton busy={deleting.has(registry.id)} onClick={() => onDelete(registry)} />
                </>
              }
            >
              {registry.compatible_agents.length > 0 && (
                <p className="mt-1 flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
                  {text('compatibleAgents')}:
                  {registry.compatible_agents.map((agent) => (
                    <StateTag key={agent}>{agent}</StateTag>
                  ))}
                </p>
              )}
              {registry.sync_error && (
                <p className="mt-1 break-words text-destructive text-xs">{registry.sync_error}</p>
              )}
            </RegistryRow>
          );
        }}
      </Rows>
    </Card>
  );
}

interface RowsProps {
  registries: readonly SkillRegistry[] | undefined;
  emptyMessage: string;
  /**
   * A function called for an entry, not ready-made elements. What it returns needs a `key`, which
   * both lists set to the registry's id.
   */
  children: (registry: SkillRegistry) => ReactNode;
}

function Rows({ registries, emptyMessage, children }: RowsProps) {
  // Undefined means still loading and an empty list means there are none. The two must stay apart,
  // or the empty message would flash up before the first answer.
  if (!registries) return <SkeletonRows rows={2} rowClassName="h-14" className="px-2" />;
  if (registries.length === 0) return <p className="px-4 py-4 text-muted-foreground">{emptyMessage}</p>;
  return <GradualList items={registries} row={children} />;
}

interface RegistryRowProps {
  registry: SkillRegistry;
  t: Translator;
  isDimmed?: boolean;
  tags: ReactNode;
  actions: ReactNode;
  children?: ReactNode;
}

/**
 * The frame shared by both lists. `tags` follow the sync state, `children` come below the figures,
 * and `actions` stand at the side. A sync status that `syncTone` doesn't know is still shown, in
 * the neutral tone.
 */
function RegistryRow({ registry, t, isDimmed = false, tags, actions, children }: RegistryRowProps) {
  const { repository_url, branch, last_synced_at, sync_status, skill_count } = registry;
  // Without a text for the moment of the last sync, that entry is left out of the line.
  const synced = localMoment(last_synced_at);
  // The dimming covers the text but not the actions, so the button that switches a registry back
  // on keeps its full strength.
  return (
    <li aria-label={repository_url} className="flex items-center gap-4 px-4 py-3">
      <div className={cn('min-w-0 flex-1', isDimmed && 'opacity-60')}>
        <p className="break-words font-medium">{repository_url}</p>
        <p className="mt-1 flex flex-wrap items-center gap-1.5">
          <StateTag tone={syncTone(sync_status)}>{sync_status}</StateTag>
          {tags}
        </p>
        <p className="mt-1 flex flex-wrap gap-x-4 text-muted-foreground text-xs tabular-nums">
          <span>
            {t('extensions.skillRegistries.skillCount')}: {skill_count}
          </span>
          {branch && (
            <span>
              {t('extensions.branch')}: {branch}
            </span>
          )}
          {synced && (
            <span>
              {t('extensions.skillRegistries.lastSynced')}: {synced}
            </span>
          )}
        </p>
        {children}
      </div>
      <div className="flex shrink-0 items-center gap-1">{actions}</div>
    </li>
  );
}
