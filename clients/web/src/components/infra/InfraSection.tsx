// A section of the infrastructure page: the chosen item, the first one, or a button to add one.
import { Plus } from 'lucide-react';
import { type ReactNode, useCallback, useEffect } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useRedirectFromHere } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import type { InfraSectionProps } from './section-props.ts';
import { useAutoSelectFirst } from './use-auto-select-first.ts';

/** The store's list of the section's items. */
export interface SectionList {
  firstId: number | undefined;
  loading: boolean;
  /** It was fetched at least once. */
  fetched: boolean;
  /** Why it could not be fetched. */
  failure: string | undefined;
  /** Must be a stable function. */
  fetch: () => Promise<void>;
}

export interface InfraSectionParts extends InfraSectionProps {
  tab: 'runners' | 'repositories';
  list: SectionList;
  icon: ReactNode;
  texts: Record<'title' | 'description' | 'add', string>;
  onAdd: () => void;
  /** Renders one item, or a message when there is none with that id. */
  children: (id: number) => ReactNode;
}

export function InfraSection({ orgSlug, selectedId, idMissing, tab, list, ...parts }: InfraSectionParts) {
  const redirect = useRedirectFromHere();
  const currentOrg = useCurrentOrg()?.slug;
  const { firstId, loading, fetched, failure, fetch } = list;

  useEffect(() => {
    if (currentOrg) void fetch();
  }, [currentOrg, fetch]);

  const choose = useCallback(
    (id: number) => redirect(`/${orgSlug}/infra?tab=${tab}&id=${id}`),
    [redirect, orgSlug, tab],
  );
  useAutoSelectFirst(firstId, idMissing, loading, fetched, choose);

  const isEmpty = firstId === undefined;
  if (isEmpty && loading) return <CenteredSpinner className="h-60" />;
  if (idMissing) {
    // Events may have delivered single items before the list was fetched.
    if (!fetched && failure)
      return <ErrorState size="full" what={tab} description={failure} onRetry={fetch} />;
    // The first item opens as soon as the list is there.
    if (!fetched || !isEmpty) return <CenteredSpinner className="h-60" />;
    return (
      <EmptyState
        size="full"
        icon={parts.icon}
        title={parts.texts.title}
        description={parts.texts.description}
        actions={
          <Button onClick={parts.onAdd}>
            <Plus />
            {parts.texts.add}
          </Button>
        }
      />
    );
  }
  return parts.children(selectedId);
}
