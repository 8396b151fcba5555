// The git repositories from which the market takes its skills: the platform's, and the organisation's own.
import { useState } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { AddRegistryDialog } from './AddRegistryDialog.tsx';
import { OrgRegistriesList, PlatformRegistriesList } from './RegistryLists.tsx';
import { disabledRegistries, splitRegistries } from './registry-looks.ts';
import { useSkillRegistries } from './use-skill-registries.ts';

/**
 * Joins the state of the skill registries to the two lists, the dialog for adding and the one for
 * confirming. `useSkillRegistries` receives `confirm`, whose dialog is rendered here from
 * `dialogProps`; without that element a question could not be seen or answered. A successful
 * addition reloads the lists through the hook.
 */
export function SkillRegistriesSettings({ t }: { t: Translator }) {
  const { confirm, dialogProps } = useConfirmDialog();
  const { loaded, failure, ...actions } = useSkillRegistries(t, confirm);
  const [isAdding, setAdding] = useState(false);
  // The error replaces the page just while there is nothing to show. Once lists are loaded, a
  // later failure leaves them in place.
  if (!loaded && failure) {
    return (
      <Card>
        <ErrorState size="compact" what="skillRegistries" description={failure} onRetry={actions.reload} />
      </Card>
    );
  }
  // Stays undefined until loaded, which the lists take as the sign to show placeholders. A
  // registry without an organisation id is the platform's.
  const registries = loaded && splitRegistries(loaded.registries);
  return (
    <div className="flex flex-col gap-4">
      <PlatformRegistriesList
        t={t}
        registries={registries?.platform}
        disabled={disabledRegistries(loaded?.overrides ?? [])}
        toggling={actions.toggling}
        onToggle={actions.toggle}
      />
      <OrgRegistriesList
        t={t}
        registries={registries?.own}
        syncing={actions.syncing}
        deleting={actions.deleting}
        onSync={actions.sync}
        onDelete={actions.remove}
        onAdd={() => setAdding(true)}
      />
      <AddRegistryDialog t={t} open={isAdding} onOpenChange={setAdding} onAdded={actions.reload} />
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}
