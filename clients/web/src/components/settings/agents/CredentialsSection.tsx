// One agent's credential profiles.
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import type { EnvProfile } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialFormDialog } from './CredentialFormDialog.tsx';
import { CredentialProfileRows } from './CredentialProfileRows.tsx';
import type { EnvProfiles } from './use-env-profiles.ts';

/**
 * Joins the list of credential profiles, the button that adds one and the dialog that edits them.
 * The section's only state is which profile is being edited; the profiles come from the owner, and
 * changes go out through `actions`. The promise of `save` is returned to the dialog, which needs
 * its rejection to stay open, while the other actions are started without waiting.
 */
export interface CredentialsSectionProps {
  agentSlug: string;
  /** Those of this agent. */
  profiles: readonly EnvProfile[];
  actions: EnvProfiles;
  t: Translator;
}

export function CredentialsSection({ agentSlug, profiles, actions, t }: CredentialsSectionProps) {
  // Three cases: undefined keeps the dialog closed, 'new' opens it without a profile, and a
  // profile opens it for editing. Closing sets undefined whatever `onOpenChange` is given, because
  // opening goes through `setEditing` alone.
  const [editing, setEditing] = useState<EnvProfile | 'new'>();
  const box = useRef<HTMLDivElement>(null);
  const add = useRef<HTMLButtonElement>(null);
  // The button is passed as a function, since its ref is still null during the first render.
  useKeptFocus(box, () => add.current);
  return (
    <div ref={box}>
      <CredentialProfileRows
        agentSlug={agentSlug}
        profiles={profiles}
        onClearDefault={() => void actions.clearDefault(agentSlug)}
        onSetDefault={(profile) => void actions.setDefault(profile)}
        onEdit={setEditing}
        onDelete={(profile) => void actions.remove(profile)}
        deleting={actions.removing}
        t={t}
      />
      <div className="border-t px-4 py-3">
        <Button ref={add} type="button" variant="outline" size="sm" onClick={() => setEditing('new')}>
          <Plus />
          {t('settings.agentCredentials.addProfile')}
        </Button>
      </div>
      <CredentialFormDialog
        open={editing !== undefined}
        onOpenChange={() => setEditing(undefined)}
        agentSlug={agentSlug}
        editingProfile={editing === 'new' ? undefined : editing}
        onSubmit={(input, profile) => actions.save(agentSlug, input, profile)}
        t={t}
      />
    </div>
  );
}
