// One agent in the list of credential profiles; it can be folded.
import { Bot, ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import type { EnvProfile } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialsSection } from './CredentialsSection.tsx';
import type { EnvProfiles } from './use-env-profiles.ts';

/**
 * Draws an agent as a list item: a header button with its name and number of profiles, and below
 * it a CredentialsSection while it is open. Data and actions come from the parent; only the fold
 * state is held here.
 */
export interface AgentItemProps {
  agent: AgentRecord;
  /**
   * Must already be limited to this agent, since the header counts the list as it is and nothing
   * filters it here.
   */
  profiles: readonly EnvProfile[];
  /** Only at the beginning; after that the user folds it. */
  isExpandedAtFirst: boolean;
  actions: EnvProfiles;
  t: Translator;
}

export function AgentItem({ agent, profiles, isExpandedAtFirst, actions, t }: AgentItemProps) {
  // useState reads its argument on the first render only, so a profile added or removed later does
  // not open or fold the item.
  const [isExpanded, setExpanded] = useState(isExpandedAtFirst);
  // Folding removes the section from the tree and does not just hide it, so component state inside
  // it starts again on the next opening.
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  return (
    <li>
      <button
        type="button"
        aria-expanded={isExpanded}
        onClick={() => setExpanded(!isExpanded)}
        className="focus-ring-inset flex w-full items-center gap-3 px-4 py-3 text-left hover:bg-accent [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted-foreground"
      >
        <Chevron />
        <Bot />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-semibold">{agent.name}</span>
          {agent.description && (
            <span className="block truncate text-muted-foreground text-xs">{agent.description}</span>
          )}
        </span>
        <span className="shrink-0 text-muted-foreground text-xs tabular-nums">
          {profiles.length} {t('settings.agentCredentials.profiles')}
        </span>
      </button>
      {isExpanded && (
        <div className="border-t pl-7">
          <CredentialsSection agentSlug={agent.slug} profiles={profiles} actions={actions} t={t} />
        </div>
      )}
    </li>
  );
}
