// Authorises a waiting runner, for an organisation and under a node id that the user chooses.
import { type FormEvent, useEffect, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { organizationApi } from '@/lib/account/organization-api.ts';
import { isApiErrorCode } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { runnerAuthApi } from '@/lib/runners/runner-api.ts';
import { useAuthOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';
import { FormError } from '../FormError.tsx';
import { refusalText } from '../service-refusal.ts';
import { preferredOrganization } from './preferred-organization.ts';

/**
 * Sends the runner's key, the node id and the slug of the chosen organisation to the service. The
 * organisations known to the session are offered at once; an effect fetches the current list,
 * stores it and preselects one. Submitting goes through `save`, which gets the request and a
 * function that words its failure. Success is reported through `onAuthorized`, a failure appears
 * above the fields.
 */
export interface AuthorizeFormProps {
  authKey: string;
  userEmail: string;
  /** The name that the runner has proposed, which may be empty. */
  nodeId: string;
  onAuthorized: () => void;
}

export function AuthorizeForm({ authKey, userEmail, nodeId, onAuthorized }: AuthorizeFormProps) {
  const t = useTranslations('runners.authorize');
  const tCommon = useTranslations('common');
  const organizations = useAuthOrganizations();
  // Only the id is kept, and `selected` is looked up on each render, so the choice follows the
  // list when the store replaces it.
  const [selectedId, setSelectedId] = useState<number>();
  // The proposal is only the initial value: a later change of `nodeId` doesn't overwrite what is
  // in the field.
  const [nodeIdInput, setNodeIdInput] = useState(nodeId);
  const { saving: authorizing, failure, save } = useSave();
  // Also undefined when the chosen id is no longer in the list; the button is then disabled.
  const selected = organizations.find(({ id }) => id === selectedId);

  // Runs once, on mounting. When the fetch fails, the organisations from the session can still be
  // chosen, but none is preselected.
  useEffect(() => {
    let open = true;
    organizationApi.list().then(
      ({ organizations: own }) => {
        // The form may be gone before the reply comes; then the reply changes neither the store
        // nor the choice.
        if (!open) return;
        void useAuthStore.getState().setOrganizations(own);
        // Reads the choice as it is when the reply arrives: an organisation picked in the meantime
        // stays, and the preferred one is taken only if there is none. An empty list leaves the
        // choice undefined.
        setSelectedId((chosen) => chosen ?? preferredOrganization(own)?.id);
      },
      (failure: unknown) => console.warn('The organisations are those known before:', failure),
    );
    return () => {
      open = false;
    };
  }, []);

  const authorize = (event: FormEvent) => {
    event.preventDefault();
    // The request needs a slug, so without an organisation nothing is sent.
    if (!selected) return;
    // The failure is worded from the specific to the general: an exhausted quota has its own text,
    // then comes the reason that the service gave, then a general sentence.
    void save(
      async () => {
        // The node id goes out as it is in the field, even when empty. `onAuthorized` has to wait
        // for the reply, so that a refusal leaves the form open.
        await runnerAuthApi.authorize({ auth_key: authKey, node_id: nodeIdInput, org_slug: selected.slug });
        onAuthorized();
      },
      (error) =>
        isApiErrorCode(error, 'RUNNER_QUOTA_EXCEEDED')
          ? t('quotaExceeded')
          : (refusalText(error) ?? t('authorizeFailed')),
    );
  };

  return (
    <form onSubmit={authorize} className="mt-6 flex flex-col gap-5">
      <FormError>{failure}</FormError>
      <p className="text-center text-control text-muted-foreground">
        {t('signedInAs')} <strong className="text-foreground">{userEmail}</strong>
      </p>
      {organizations.length === 0 ? (
        <Notice tone="warning">{t('noOrganizations')}</Notice>
      ) : (
        <FormField label={t('selectOrganization')} htmlFor="organization">
          <NativeSelect
            id="organization"
            value={selected?.id ?? ''}
            onChange={(event) => setSelectedId(Number(event.target.value))}
            placeholder={t('selectOrgPlaceholder')}
          >
            {organizations.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </NativeSelect>
        </FormField>
      )}
      <FormField
        label={`${t('nodeIdLabel')} (${tCommon('optional')})`}
        htmlFor="node-id"
        hint={t('nodeIdHint')}
      >
        <Input
          id="node-id"
          spellCheck={false}
          autoComplete="off"
          placeholder={t('nodeIdPlaceholder')}
          value={nodeIdInput}
          onChange={(event) => setNodeIdInput(event.target.value)}
        />
      </FormField>
      <Button type="submit" className="w-full" loading={authorizing} disabled={!selected}>
        {t(authorizing ? 'authorizing' : 'authorizeButton')}
      </Button>
    </form>
  );
}
