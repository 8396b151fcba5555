// The search of a market in a dialog, and the first page of its results.
import type { FormEvent, ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { Market } from './use-market.ts';

export interface MarketBrowserProps<Item> {
  market: Market<Item>;
  searchLabel: string;
  emptyMessage: string;
  renderItem: (item: Item) => ReactNode;
}

export function MarketBrowser<Item>({
  market,
  searchLabel,
  emptyMessage,
  renderItem,
}: MarketBrowserProps<Item>) {
  const t = useTranslations('extensions');
  const { page } = market;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    market.search();
  };
  return (
    <div className="flex flex-col gap-3">
      <form className="flex gap-2" onSubmit={submit}>
        <SearchField
          autoFocus
          value={market.query}
          onValueChange={market.setQuery}
          placeholder={searchLabel}
        />
        <Button type="submit" variant="outline" size="sm">
          {t('search')}
        </Button>
      </form>
      <div className="h-80 max-h-[40dvh] overflow-y-auto rounded-md border">
        <Results market={market} emptyMessage={emptyMessage} renderItem={renderItem} />
      </div>
      {page && page.items.length < page.total && (
        <p className="text-muted-foreground text-xs">
          {t('moreInMarket', { shown: page.items.length, total: page.total })}
        </p>
      )}
    </div>
  );
}

function Results<Item>({ market, emptyMessage, renderItem }: Omit<MarketBrowserProps<Item>, 'searchLabel'>) {
  const { page, loading, failure, search } = market;
  if (loading) return <CenteredSpinner />;
  if (failure) {
    return <ErrorState size="compact" what="market" description={failure} onRetry={search} />;
  }
  if (!page?.items.length) {
    return <p className="flex h-full items-center justify-center text-muted-foreground">{emptyMessage}</p>;
  }
  return <ul className="divide-y">{page.items.map(renderItem)}</ul>;
}
