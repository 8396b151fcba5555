// One repository in the side panel, with its most important facts below it.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { ChevronDown, ChevronRight, ExternalLink, FolderGit2, GitBranch, Globe } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { providerPage } from './repository-list.ts';

/**
 * Draws one repository as a row with two buttons: one chooses it, the other opens or closes the
 * facts below. Selection and expansion come in as props and clicks go out as callbacks, so the row
 * keeps no state of its own. The facts are mounted only while the row is expanded. The set here
 * picks the icon: its three providers get the folder, and other types get the globe.
 */
const HOSTS = new Set(['github', 'gitlab', 'gitee']);

export interface RepositoryItemProps {
  repo: CachedRepository;
  isSelected: boolean;
  isExpanded: boolean;
  onClick: () => void;
  /**
   * Only asks for the change; the owner has to pass the new isExpanded back.
   */
  onToggleExpand: () => void;
  t: Translator;
}

/**
 * The two buttons are siblings in a relative box, since HTML doesn't allow a button inside a
 * button. The first leaves room on its left with pl-8, and the second is placed over that room. As
 * neither contains the other, expanding a row doesn't also choose it. For a row that isn't
 * selected, aria-current is undefined, which leaves the attribute out.
 */
export function RepositoryItem({
  repo,
  isSelected,
  isExpanded,
  onClick,
  onToggleExpand,
  t,
}: RepositoryItemProps) {
  // The match is exact and in lower case: "gitlab" gets the folder, "GitLab" would get the globe.
  const Glyph = HOSTS.has(repo.provider_type) ? FolderGit2 : Globe;
  return (
    <>
      <div className="relative">
        {/* First, since the arrow keys of the list lead to it. */}
        <button
          type="button"
          aria-current={isSelected || undefined}
          onClick={onClick}
          className={cn(rowLook, 'h-11 w-full pl-8', isSelected && chosenRowLook)}
        >
          <Glyph />
          <span className="min-w-0 flex-1">
            <span className="block truncate" title={repo.name}>
              {repo.name}
            </span>
            <span className="block truncate font-normal text-muted-foreground text-xs" title={repo.slug}>
              {repo.slug}
            </span>
          </span>
          {repo.is_active && (
            <span
              role="img"
              aria-label={t('repositories.detail.active')}
              title={t('repositories.detail.active')}
              className="size-2 shrink-0 rounded-full bg-success"
            />
          )}
        </button>
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-label={`${t('repositories.detail.information')}: ${repo.name}`}
          onClick={onToggleExpand}
          className="focus-ring absolute top-2.5 left-1.5 rounded-sm p-1 text-muted-foreground hover:text-foreground"
        >
          {isExpanded ? <ChevronDown className="size-4" /> : <ChevronRight className="size-4" />}
        </button>
      </div>
      {isExpanded && <RepositoryExpandedContent repo={repo} t={t} />}
    </>
  );
}

/**
 * The branch and the link are shown in each case, the ticket prefix only if there is one. The
 * link's classes cover two outcomes of WebLink: an "a" element is underlined on hover, while a
 * "span" gets the muted colour. Changing the element that WebLink renders would therefore change
 * the look here.
 */
export function RepositoryExpandedContent({ repo, t }: Pick<RepositoryItemProps, 'repo' | 't'>) {
  return (
    <div className="flex flex-col gap-1 pt-1 pr-2 pb-2 pl-8 text-muted-foreground text-xs">
      <p className="flex items-center gap-1.5">
        <GitBranch className="size-3.5 shrink-0" />
        <span className="min-w-0 truncate font-mono" title={repo.default_branch}>
          {repo.default_branch}
        </span>
        <span className="shrink-0">({t('repositories.repository.default')})</span>
      </p>
      {repo.ticket_prefix && (
        <p className="flex items-center gap-1.5">
          <span className="rounded-sm bg-muted px-1 font-mono text-foreground">{repo.ticket_prefix}</span>
          {t('repositories.repository.ticketPrefix')}
        </p>
      )}
      <WebLink
        address={providerPage(repo)}
        className="flex items-center gap-1.5 self-start rounded-sm text-primary [a&]:hover:underline [span&]:text-muted-foreground"
      >
        <ExternalLink className="size-3.5 shrink-0" />
        {t('repositories.repository.viewOnProvider', { provider: repo.provider_type })}
      </WebLink>
    </div>
  );
}
