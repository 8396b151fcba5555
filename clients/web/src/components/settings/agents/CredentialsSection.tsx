// One agent's credential profiles.
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import type { EnvProfile } from '@/lib/agents/env-profiles.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CredentialFormDialog } from './CredentialFormDialog.tsx';
import { CredentialProfileRows } from './CredentialProfileRows.tsx';
import type { EnvProfiles } from './use-env-profiles.ts';

export interface CredentialsSectionProps {
  agentSlug: string;
  /** This agent's. */
  profiles: readonly EnvProfile[];
  actions: EnvProfiles;
  t: Translator;
}

export function CredentialsSection({ agentSlug, profiles, actions, t }: CredentialsSectionProps) {
  const [editing, setEditing] = useState<EnvProfile | 'new'>();
  const add = useRef<HTMLButtonElement>(null);
  return (
    <>
      <CredentialProfileRows
        agentSlug={agentSlug}
        profiles={profiles}
        onClearDefault={() => void actions.clearDefault(agentSlug)}
        onSetDefault={(profile) => void actions.setDefault(profile)}
        onEdit={setEditing}
        onDelete={async (profile) => {
          // The row that had the focus is gone with it.
          if (await actions.remove(profile)) add.current?.focus();
        }}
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
    </>
  );
}
