// Creates an organisation for a team, with a name and a slug.

import { type FormEvent, useState } from 'react';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { proposeSlug, sanitizeSlug, slugWhileTyping } from '@/components/auth/organization-slug.ts';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { useEnterOrganization } from '@/components/auth/use-enter-organization.ts';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { RewrittenInput } from '@/components/ui/RewrittenInput.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { organizationApi } from '@/lib/account/organization-api.ts';
import { errorMessageOr, getErrorSuggestion, isApiErrorCode } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getServerUrl } from '@/lib/session/server-url.ts';

/**
 * Turns a typed name into an organisation: the name proposes the slug until the user edits the
 * slug, the submit handler checks both, and a successful request leads on to the runner setup.
 * Failed checks and failed requests end in the same failure state, which the form shows above its
 * fields, with a button when a proposed slug comes along. Pressing that button only fills in the
 * slug; the user still has to submit again.
 */
const SLUG_MIN_LENGTH = 3;

/**
 * Recognises a taken slug in two ways: by the error code, or by the word "already" in the message.
 * The text comparison is case-sensitive.
 */
function isTaken(error: unknown): boolean {
  return isApiErrorCode(error, 'ALREADY_EXISTS') || errorMessageOr(error, '').includes('already');
}

export default function CreateOrgPage() {
  const t = useTranslations('auth.onboarding');
  const enterOrganization = useEnterOrganization();
  const [name, setName] = useState('');
  const [slug, setSlug] = useState('');
  /** The user has changed the slug; until then it follows the name. */
  const [slugEdited, setSlugEdited] = useState(false);
  // The suggestion travels with the text, so that both appear and vanish together. The local
  // checks write here through setFailure, and the request through the second callback of save.
  const { saving, failure, setFailure, save } = useSave<{ text: string; suggestion?: string | undefined }>();

  const changeName = (value: string) => {
    setName(value);
    // Clearing the name keeps the last proposed slug. Typing a new name replaces it, as long as
    // the slug itself was never edited.
    if (!slugEdited && value) setSlug(proposeSlug(value));
  };
  const changeSlug = (value: string) => {
    setSlug(value);
    // An accepted suggestion passes through here too, so later changes of the name do not
    // overwrite it. Emptying the slug field also counts as an edit.
    setSlugEdited(true);
  };

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    // The checks and the request use this cleaned form, not the text in the field, so the length
    // is counted after cleaning.
    const finalSlug = sanitizeSlug(slug);
    // The first check that fails decides the message. This one is needed despite the required
    // attribute, which accepts a name of spaces only.
    if (!name.trim()) return setFailure({ text: t('createOrg.enterWorkspaceName') });
    if (!finalSlug) return setFailure({ text: t('createOrg.enterUrlIdentifier') });
    // A cleaned slug of two characters stops here, since 2 < 3; three characters pass.
    if (finalSlug.length < SLUG_MIN_LENGTH) return setFailure({ text: t('createOrg.urlTooShort') });
    void save(
      async (_turn, draftId) => {
        // The request is not awaited here. Its pending result goes to enterOrganization, and this
        // callback ends only when that has finished.
        const created = organizationApi.create({ name: name.trim(), slug: finalSlug }, draftId);
        await enterOrganization(created, () => '/onboarding/setup-runner');
      },
      (error) => {
        const text = t(isTaken(error) ? 'createOrg.urlTaken' : 'createOrg.createFailed');
        const proposed = getErrorSuggestion(error);
        // A proposal equal to the slug just sent would change nothing, so it is dropped. After
        // sending "acme", a proposed "acme-2" gets a button, while "acme" leaves only the text.
        return proposed === finalSlug ? { text } : { text, suggestion: proposed };
      },
    );
  };

  const suggestion = failure?.suggestion;
  const applySuggestion = () => {
    if (suggestion) changeSlug(suggestion);
    // The message was about the old slug, so it goes as soon as the new one is filled in.
    setFailure(undefined);
  };

  return (
    <AuthPage title={t('createOrg.title')} subtitle={t('createOrg.subtitle')}>
      <form onSubmit={handleSubmit} className="mt-6 flex flex-col gap-5">
        <FormError>
          {failure && (
            <>
              {failure.text}
              {suggestion && (
                <Button type="button" variant="link" className="h-auto px-1" onClick={applySuggestion}>
                  {t('createOrg.applySuggestion', { suggestion })}
                </Button>
              )}
            </>
          )}
        </FormError>
        <FormField
          label={t('createOrg.workspaceNameLabel')}
          htmlFor="name"
          hint={t('createOrg.workspaceNameHint')}
        >
          <Input
            id="name"
            required
            autoFocus
            autoComplete="organization"
            placeholder={t('createOrg.workspaceNamePlaceholder')}
            value={name}
            onChange={(event) => changeName(event.target.value)}
          />
        </FormField>
        <FormField
          label={t('createOrg.urlIdentifierLabel')}
          htmlFor="slug"
          hint={t('createOrg.urlIdentifierHint')}
        >
          <div className="flex items-center gap-2">
            <span className="max-w-[50%] shrink-0 truncate text-control text-muted-foreground">
              {URL.parse(getServerUrl())?.host}/
            </span>
            <RewrittenInput
              id="slug"
              required
              spellCheck={false}
              autoComplete="off"
              placeholder={t('createOrg.urlIdentifierPlaceholder')}
              value={slug}
              onValueChange={changeSlug}
              rewrite={slugWhileTyping}
            />
          </div>
        </FormField>
        <Button type="submit" className="w-full" loading={saving}>
          {t(saving ? 'creating' : 'createOrg.createWorkspace')}
        </Button>
      </form>
      <AuthFooterLine>
        <TextLink href="/onboarding">{t('backToOptions')}</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
