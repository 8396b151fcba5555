/*
 * Offers the agents for a new pod, or explains why there are none to choose. With an empty list it
 * shows a text and, if the caller passes a callback for adding a runner, a button under the same
 * `id` that the select has later. When agents arrive, that shared `id` lets the select notice that
 * the button held the focus and take it over.
 */
import { Button } from '@/components/ui/Button.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface AgentSelectProps {
  /** Needed with `onAddRunner`. */
  id?: string;
  agents: readonly Pick<AgentRecord, 'slug' | 'name'>[];
  /**
   * Null means no choice. The select works with strings, so null goes in as '' and the '' of the
   * prompt entry comes back out through `onSelect` as null.
   */
  selectedAgentSlug: string | null;
  onSelect: (slug: string | null) => void;
  error?: string;
  /** Opens the dialog that adds a runner. Given only while there is none. */
  onAddRunner?: (() => void) | undefined;
  /** Takes the focus when it appears. */
  autoFocus?: boolean;
  t: Translator;
}

export function AgentSelect({
  id,
  agents,
  selectedAgentSlug,
  onSelect,
  error,
  onAddRunner,
  autoFocus,
  t,
}: AgentSelectProps) {
  const label = t('ide.createPod.selectAgent');
  if (agents.length === 0) {
    return (
      <div className="flex flex-col gap-2">
        <Label>{label}</Label>
        <p className="text-control text-muted-foreground">
          {t(onAddRunner ? 'ide.createPod.noRunnersAvailable' : 'ide.createPod.noAgentsForRunner')}
        </p>
        {onAddRunner && (
          <Button
            id={id}
            type="button"
            variant="outline"
            size="sm"
            className="self-start"
            autoFocus={autoFocus}
            onClick={onAddRunner}
          >
            {t('runners.addRunner')}
          </Button>
        )}
      </div>
    );
  }
  // The select replaces the button, and takes over its focus.
  const takesOver = id !== undefined && document.activeElement?.id === id;
  // `takesOver` must be read during render, while the button is still in the document. In an
  // effect after the commit the button would already be gone, and its focus with it.
  return (
    <OptionSelect
      id={id}
      label={label}
      required
      autoFocus={autoFocus || takesOver}
      value={selectedAgentSlug ?? ''}
      onChange={(slug) => onSelect(slug || null)}
      error={error}
      options={[
        { value: '', text: t('ide.createPod.selectAgentPlaceholder'), isPrompt: true },
        ...agents.map(({ slug, name }) => ({ value: slug, text: name })),
      ]}
    />
  );
}
