// The repositories that a git connection offers, a page at a time.
import { ChevronRight } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { buttonLook } from '@/components/ui/button-look.ts';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { hasNextPage } from './import-wizard.ts';
import { StepHead, type StepProps } from './StepHead.tsx';

/**
 * Shows what the chosen connection offers, with a search field above and page buttons below.
 * Typing only changes the form's search text; the submit button sends the dialog's form, whose
 * handler loads page 1 with that text. The page buttons ask the wizard for the neighbouring page
 * directly, and are disabled while one loads. Picking a row leads to the confirm step.
 */
export function BrowseStep({ wizard, t }: StepProps) {
  const { selectedProvider, repositories, search, page, loadingRepos } = wizard.state;
  // The rest reads the provider's name, so without a chosen connection there is nothing to draw.
  if (!selectedProvider) return null;
  const text = (key: string) => t(`repositories.modal.${key}`);
  // The pager stays for an empty page beyond the first, so that the user can still go back.
  // hasNextPage needs a full page and, where a total is known, more entries beyond it: with 20
  // rows a page and a total of 45, pages 1 and 2 allow the next one (20 and 40 are below 45), and
  // page 3 with its 5 rows does not.
  return (
    <>
      <StepHead wizard={wizard} t={t}>
        {selectedProvider.name}
      </StepHead>
      <div className="flex gap-2">
        <SearchField
          autoFocus
          value={search}
          onValueChange={(next) => wizard.change({ search: next })}
          placeholder={t('repositories.searchPlaceholder')}
        />
        <Button type="submit" variant="outline" size="sm">
          {t('common.search')}
        </Button>
      </div>
      {/* As high as a full page, so that the layout stays from page to page. */}
      <div className="h-80 max-h-[40dvh] overflow-y-auto rounded-md border">
        {loadingRepos ? <CenteredSpinner /> : <Repositories wizard={wizard} t={t} />}
      </div>
      {(loadingRepos || repositories.length > 0 || page > 1) && (
        <div className="flex items-center justify-between">
          <Button
            type="button"
            variant="outline"
            size="sm"
            disabled={page === 1 || loadingRepos}
            onClick={() => wizard.loadRepositories(page - 1)}
          >
            {text('previous')}
          </Button>
          <span className="text-muted-foreground text-xs tabular-nums">
            {t('repositories.modal.page', { page })}
          </span>
          <Button
            type="button"
            variant="outline"
            size="sm"
            disabled={!hasNextPage(wizard.state) || loadingRepos}
            onClick={() => wizard.loadRepositories(page + 1)}
          >
            {text('next')}
          </Button>
        </div>
      )}
    </>
  );
}

/**
 * Draws the rows of the page, or says why there are none. It is rendered only when no page is
 * loading, so an empty list here means either a failure or no match.
 */
function Repositories({ wizard, t }: StepProps) {
  // After a failed first load, page is still the one that was asked for, so trying again repeats
  // the same request.
  const { repositories, page, errors } = wizard.state;
  const text = (key: string) => t(`repositories.modal.${key}`);
  // A failure is explained here only when no rows are left. When a later page fails, the former
  // rows stay and the dialog's notice carries the reason.
  if (repositories.length === 0) {
    return (
      <div className="flex h-full flex-col items-center justify-center gap-3 text-muted-foreground">
        {text(errors.browse ? 'failedToLoadRepos' : 'noReposFound')}
        {errors.browse && (
          <div className="flex gap-2">
            <Button type="button" variant="outline" size="sm" onClick={() => wizard.loadRepositories(page)}>
              {t('repositories.webhook.tryAgain')}
            </Button>
            <Link
              href="/settings/git"
              onClick={wizard.close}
              className={buttonLook({ variant: 'ghost', size: 'sm' })}
            >
              {t('settings.gitSettings.title')}
            </Link>
          </div>
        )}
      </div>
    );
  }
  // A click hands over the whole record, because pickRepository copies its name, slug, branch and
  // clone address into the form.
  return (
    <ul className="divide-y">
      {repositories.map((repository) => (
        <li key={repository.id}>
          <button
            type="button"
            onClick={() => wizard.selectRepo(repository)}
            className="focus-ring-inset flex w-full cursor-default items-center gap-3 px-3 py-2 text-left hover:bg-accent"
          >
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium" title={repository.slug}>
                {repository.slug}
              </span>
              <span className="block truncate text-muted-foreground text-xs">
                {repository.description || text('noDescription')}
              </span>
            </span>
            {repository.visibility && <StateTag className="shrink-0">{repository.visibility}</StateTag>}
            <span className="max-w-24 shrink-0 truncate font-mono text-muted-foreground text-xs">
              {repository.default_branch}
            </span>
            <ChevronRight className="size-4 shrink-0 text-muted-foreground" />
          </button>
        </li>
      ))}
    </ul>
  );
}
