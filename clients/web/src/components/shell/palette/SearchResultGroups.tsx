// The pods, tickets and repositories that the search has found.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { FolderGit2, SquareTerminal, Ticket } from 'lucide-react';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import type { SearchResults } from './match-records.ts';
import { PaletteGroup } from './PaletteGroup.tsx';
import { PaletteRow } from './PaletteRow.tsx';
import { podValue, repositoryValue, ticketValue } from './result-values.ts';

/**
 * The lists are shown as they come, in their order and without a limit; matchRecords has already
 * filtered and shortened them.
 */
export interface SearchResultGroupsProps extends SearchResults {
  /**
   * The handlers get the whole record. Each row closes over its own, so nobody has to find a
   * record again from the row's value.
   */
  onSelectPod: (pod: CachedPod) => void;
  onSelectTicket: (ticket: CachedTicket) => void;
  onSelectRepository: (repository: CachedRepository) => void;
}

/**
 * Values must come from podValue, ticketValue and repositoryValue. Their prefixes tell the menu's
 * filter to let the rows through, and keep a pod and a ticket with equal keys apart. No keywords
 * are needed, as these rows aren't matched again.
 */
export function SearchResultGroups({
  pods,
  tickets,
  repositories,
  onSelectPod,
  onSelectTicket,
  onSelectRepository,
}: SearchResultGroupsProps) {
  // A kind without results renders no group, and so no lone heading. The pod's name is asked for
  // without the infinite limit that matchRecords passes, so a row may match by a word that its
  // shown name lacks.
  return (
    <>
      {pods.length > 0 && (
        <PaletteGroup heading="Pods">
          {pods.map((pod) => (
            <PaletteRow
              key={pod.pod_key}
              value={podValue(pod)}
              icon={SquareTerminal}
              name={getPodDisplayName(pod)}
              note={pod.status}
              mono
              withArrow
              onSelect={() => onSelectPod(pod)}
            />
          ))}
        </PaletteGroup>
      )}
      {tickets.length > 0 && (
        <PaletteGroup heading="Tickets">
          {tickets.map((ticket) => (
            <PaletteRow
              key={ticket.slug}
              value={ticketValue(ticket)}
              icon={Ticket}
              name={ticket.title}
              note={ticket.slug}
              withArrow
              onSelect={() => onSelectTicket(ticket)}
            />
          ))}
        </PaletteGroup>
      )}
      {repositories.length > 0 && (
        <PaletteGroup heading="Repositories">
          {repositories.map((repository) => (
            <PaletteRow
              key={repository.id}
              value={repositoryValue(repository)}
              icon={FolderGit2}
              name={repository.slug}
              withArrow
              onSelect={() => onSelectRepository(repository)}
            />
          ))}
        </PaletteGroup>
      )}
    </>
  );
}
