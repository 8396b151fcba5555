// The market's templates of MCP servers, read-only: they are installed from a repository's page.
import { ExternalLink } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { MarketMcpServer } from '@/lib/extensions/market-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { commandLine, templateSourceLabel } from '../extension-texts.ts';
import { useMcpTemplates } from './use-mcp-templates.ts';

/**
 * Shows a searchable list of server templates that grows page by page. `useMcpTemplates` is called
 * once, here, and its result is passed on whole, so the search field and the list work on the same
 * state. `Templates` then decides between placeholder, error and results, and `TemplateCard` draws
 * one entry.
 */
export function McpMarketSettings({ t }: { t: Translator }) {
  const templates = useMcpTemplates(t);
  return (
    <Card flush title={t('extensions.mcpMarket.title')} description={t('extensions.mcpMarket.description')}>
      <div className="border-b p-3">
        <SearchField
          value={templates.search}
          onValueChange={templates.setSearch}
          placeholder={t('extensions.searchMcpServers')}
        />
      </div>
      <Templates {...templates} t={t} />
    </Card>
  );
}

/**
 * `failure` has two meanings here, told apart by `loaded`. Without results the search itself has
 * failed, and the error takes the place of the list. With results it was the next page that
 * failed, so the list stays and the notice appears above the button.
 */
function Templates({
  t,
  loaded,
  loading,
  loadingMore,
  failure,
  retry,
  loadMore,
}: ReturnType<typeof useMcpTemplates> & { t: Translator }) {
  // The hook also withholds `loaded` after a failed search, even if an earlier one had results. So
  // the failure has to be looked at before the placeholder is chosen, or an error would look like
  // endless loading.
  if (!loaded) {
    if (!failure) return <SkeletonRows rows={6} rowClassName="h-14" className="px-2" />;
    return <ErrorState size="compact" what="mcpTemplates" description={failure} onRetry={retry} />;
  }
  // `total` counts all matches, `items` those fetched so far. With 50 of 120 the button is
  // offered, and at 120 of 120 it goes away.
  const { items, total } = loaded;
  // `loading` is already true while the typed text waits to be searched for. The button is
  // disabled for that time, since a further page would continue the old results. After a failed
  // page the same button tries again from the same offset.
  return (
    // The former results stay, paler, until those of the new search are there.
    <div aria-busy={loading} className={cn('transition-opacity', loading && 'opacity-50')}>
      {items.length === 0 ? (
        <p className="px-4 py-8 text-center text-muted-foreground">{t('extensions.mcpMarket.noServers')}</p>
      ) : (
        <>
          <p className="px-4 pt-3 text-muted-foreground text-xs tabular-nums">
            {total} {t('extensions.mcpMarket.serversFound')}
          </p>
          <ul className="divide-y">
            {items.map((template) => (
              <TemplateCard key={template.id} template={template} t={t} />
            ))}
          </ul>
        </>
      )}
      {items.length < total && (
        <div className="flex flex-col items-center gap-3 border-t p-3">
          <Notice className="w-full">{failure}</Notice>
          <Button variant="outline" size="sm" loading={loadingMore} disabled={loading} onClick={loadMore}>
            {loadingMore
              ? t('extensions.loading')
              : t('extensions.mcpMarket.loadMore', { current: items.length, total })}
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * Name, transport and source are there for every template, the rest just where the template has
 * it. Required variables carry a star as well as a colour, so the difference doesn't hang on
 * colour alone. Variables are keyed by name, so a name must not occur twice in one template.
 */
function TemplateCard({ template, t }: { template: MarketMcpServer; t: Translator }) {
  // Command and address are shown independently of each other, so a template that has both gets
  // two lines.
  const command = commandLine(template.command, template.default_args);
  const { env_var_schema: schema, repository_url, default_http_url: address } = template;
  return (
    <li className="flex flex-col gap-1 px-4 py-3">
      <p className="flex flex-wrap items-center gap-1.5">
        <span className="mr-1 min-w-0 break-words font-medium">{template.name}</span>
        <StateTag>{template.transport_type}</StateTag>
        {template.category && <StateTag>{template.category}</StateTag>}
        <StateTag tone={template.source === 'registry' ? 'info' : 'neutral'}>
          {templateSourceLabel(template.source, t)}
        </StateTag>
        {template.version && <span className="text-muted-foreground text-xs">v{template.version}</span>}
      </p>
      {template.description && <p className="text-muted-foreground">{template.description}</p>}
      {command && <code className="break-all font-mono text-xs">{command}</code>}
      {address && <code className="break-all font-mono text-xs">{address}</code>}
      {schema.length > 0 && (
        <p className="flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
          {t('extensions.envVars')}:
          {schema.map(({ name, required }) => (
            <StateTag key={name} tone={required ? 'info' : 'neutral'}>
              {name}
              {required && ' *'}
            </StateTag>
          ))}
        </p>
      )}
      {repository_url && (
        <WebLink
          address={repository_url}
          className="inline-flex items-center gap-1.5 self-start rounded-sm text-xs [a&]:text-primary [a&]:hover:underline"
        >
          {t('extensions.mcpMarket.repository')}
          <ExternalLink className="size-3.5" />
        </WebLink>
      )}
    </li>
  );
}
