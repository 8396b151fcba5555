// The organisation's tab "general": rename it or delete it.
import { type FormEvent, useId, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useSave } from '@/components/ui/use-save.ts';
import { deleteOrg, updateOrg } from '@/lib/account/organization-api.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { forgetOrganization } from '@/lib/organization/deleted-organization.ts';
import {
  type CachedOrganization,
  readCurrentOrg,
  readOrganizations,
  useAuthStore,
  useCurrentOrg,
} from '@/lib/session/auth-store.ts';

interface GeneralSettingsProps {
  org: CachedOrganization;
  t: Translator;
}

export default function GeneralSettingsTab({ t }: { t: Translator }) {
  const org = useCurrentOrg();
  // Without a current organisation nothing is drawn. The key mounts the settings anew when the
  // slug changes, so a half-typed name or a running deletion does not carry over to another
  // organisation.
  return org && <GeneralSettings key={org.slug} org={org} t={t} />;
}

export function GeneralSettings({ org, t }: GeneralSettingsProps) {
  return (
    <div className="flex flex-col gap-4">
      <OrganizationDetails org={org} t={t} />
      <DangerZone org={org} t={t} />
    </div>
  );
}

/**
 * The service comes first: if it refuses, the error reaches the caller before the store has
 * changed. Afterwards the store takes the name from the answer, not the one that was typed.
 */
async function rename(slug: string, name: string): Promise<void> {
  const changed = await updateOrg(slug, { name });
  const { setCurrentOrg, setOrganizations } = useAuthStore.getState();
  // The slug identifies the organisation; the other entries pass through as they are.
  const renamed = (org: CachedOrganization) => (org.slug === slug ? { ...org, name: changed.name } : org);
  // Read after the request, since the user may have switched organisations meanwhile. In that case
  // only the list below is updated and the current one is left alone.
  const current = readCurrentOrg();
  if (current?.slug === slug) await setCurrentOrg(renamed(current));
  await setOrganizations(readOrganizations().map(renamed));
}

function OrganizationDetails({ org, t }: GeneralSettingsProps) {
  // A prefix unique to this instance, so that the labels point to their own inputs.
  const ids = useId();
  /** Until something is typed, the field follows the organisation. */
  const [typed, setTyped] = useState<string>();
  // `??` and not `||`: a field that was cleared stays empty instead of jumping back to the stored
  // name.
  const name = typed ?? org.name;
  const { saving, save } = useSave<never>();
  const text = (key: string) => t(`settings.organizationDetails.${key}`);

  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void save(
      async () => {
        await rename(org.slug, name);
        // Runs after the store has the new name, so the field does not flash back to the old one.
        // Text typed during the save is kept: if "Alpha" was submitted and the field now says
        // "Alpha 2", the two differ and the typed text remains.
        setTyped((current) => (current === name ? undefined : current));
        toast.success(text('saveSuccess'));
      },
      (error) => {
        // The console gets the whole error; the user sees the reason for the refusal, or the
        // general text as its fallback.
        console.error('Failed to save:', error);
        toast.error(refusalReason(error, t, text('saveFailed')));
      },
    );
  };

  return (
    <Card title={text('title')}>
      <form noValidate onSubmit={submit} className="flex flex-col items-start gap-4">
        <FormField label={text('nameLabel')} htmlFor={`${ids}-name`} className="w-full">
          <Input
            id={`${ids}-name`}
            value={name}
            placeholder={text('namePlaceholder')}
            onChange={(event) => setTyped(event.target.value)}
          />
        </FormField>
        <FormField
          label={text('slugLabel')}
          htmlFor={`${ids}-slug`}
          hint={text('slugHint')}
          className="w-full"
        >
          <Input id={`${ids}-slug`} value={org.slug} disabled />
        </FormField>
        <Button type="submit" loading={saving}>
          {text(saving ? 'saving' : 'saveChanges')}
        </Button>
      </form>
    </Card>
  );
}

/**
 * Deletes in a fixed order: ask, delete at the service, forget locally, reload.
 */
function DangerZone({ org, t }: GeneralSettingsProps) {
  const { confirm, dialogProps } = useConfirmDialog();
  const [deleting, setDeleting] = useState(false);
  const text = (key: string) => t(`settings.dangerZone.${key}`);

  const remove = async () => {
    // Waits for the answer of the dialog rendered below through `dialogProps`; without that
    // element the question could not be shown.
    const confirmed = await confirm({
      variant: 'destructive',
      title: text('title'),
      subject: org.name,
      description: text('description'),
      confirmText: text('deleteOrg'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    // Set only after the confirmation, so the button is not busy while the dialog is open.
    setDeleting(true);
    try {
      await deleteOrg(org.slug);
      // Must follow the deletion, so that a refused request leaves the local state alone. It also
      // yields the route at which the window starts again.
      const route = await forgetOrganization(org.slug);
      toast.success(text('deleteSuccess'));
      // Reloading makes sure that nothing in the window still uses the deleted organisation.
      window.history.replaceState(null, '', `#${route}`);
      // `replaceState` changes the address without loading anything, so the reload is what opens
      // the new route. `deleting` is not reset on this path, which keeps the button busy until the
      // page is gone.
      window.location.reload();
    } catch (error) {
      console.error('Failed to delete organization:', error);
      toast.error(refusalReason(error, t, text('deleteFailed')));
      // Only a failure frees the button for another try.
      setDeleting(false);
    }
  };

  return (
    <Card title={text('title')} description={text('description')} className="border-destructive/40">
      <Button type="button" variant="destructive" loading={deleting} onClick={remove}>
        {text(deleting ? 'deleting' : 'deleteOrg')}
      </Button>
      <ConfirmDialog {...dialogProps} />
    </Card>
  );
}
