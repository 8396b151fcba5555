// The first step for users without an organisation: create a personal one, or one for a team.

import { Users, Zap } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { AuthDivider } from '@/components/auth/AuthDivider.tsx';
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { homeRoute } from '@/components/auth/after-sign-in.ts';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { ChoiceCard } from '@/components/auth/ChoiceCard.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { PresentAccount } from '@/components/auth/PresentAccount.tsx';
import { useEnterOrganization } from '@/components/auth/use-enter-organization.ts';
import { useOwnOrganization } from '@/components/auth/use-own-organization.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { organizationApi } from '@/lib/account/organization-api.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

/**
 * Two ways lead off this page without a click on a link: the effect opens the workspace of an
 * organisation the user already has, and `createPersonal` goes on to the runner's set-up. The
 * `creating` ref keeps the first from overtaking the second.
 */
export default function OnboardingPage() {
  const t = useTranslations();
  const router = useRouter();
  const enterOrganization = useEnterOrganization();
  const user = useCurrentUser();
  const { saving, failure, setFailure, save } = useSave();
  const own = useOwnOrganization();
  /** The first organisation is being created here: the runner's set-up comes next, not the workspace. */
  const creating = useRef(false);

  // Users who have an organisation, or are added to one while this page is open, go to its workspace.
  useEffect(() => {
    // Reads a ref, so changing it neither redraws the page nor runs this effect again; only a new
    // `own` or `router` does.
    if (own && !creating.current) router.push(homeRoute(own));
  }, [own, router]);

  // Does nothing while there is no current user. The ref is set before the request starts, since
  // the new organisation may show up in `own` before `enterOrganization` has finished.
  const createPersonal = () => {
    if (!user) return;
    creating.current = true;
    void save(
      (_turn, draftId) =>
        enterOrganization(organizationApi.createPersonal(draftId), () => '/onboarding/setup-runner'),
      (error) => {
        // Nothing was created, so an organisation that appears from now on may open its workspace
        // again.
        creating.current = false;
        // The last argument is the text for errors that have no message of their own. The same
        // text goes into the toast and, by being returned, to `save`, so that both places say the
        // same.
        const text = getLocalizedErrorMessage(error, t, t('auth.onboarding.createWorkspaceFailed'));
        toast.error(text);
        return text;
      },
    );
  };

  // `failure` has two sources: a failed creation, and the invite form, which writes its message
  // through `setFailure`. Both appear in the one `FormError` above the cards.
  return (
    <AuthPage
      title={
        user?.name ? t('auth.onboarding.welcomeWithName', { name: user.name }) : t('auth.onboarding.welcome')
      }
      subtitle={t('auth.onboarding.setupWorkspace')}
    >
      <div className="mt-6 flex flex-col gap-4">
        <FormError>{failure}</FormError>
        <ChoiceCard
          icon={<Zap />}
          title={t('auth.onboarding.quickStart')}
          description={t('auth.onboarding.quickStartDescription')}
        >
          <Button className="w-full" loading={saving} onClick={createPersonal}>
            {t(saving ? 'auth.onboarding.creating' : 'auth.onboarding.createPersonalWorkspace')}
          </Button>
        </ChoiceCard>
        <ChoiceCard
          icon={<Users />}
          title={t('auth.onboarding.createTeamWorkspace')}
          description={t('auth.onboarding.createTeamWorkspaceDescription')}
        >
          <ButtonLink variant="outline" href="/onboarding/create-org">
            {t('auth.onboarding.createTeamWorkspace')}
          </ButtonLink>
        </ChoiceCard>
      </div>
      <AuthDivider text={t('auth.onboarding.orJoinExisting')} />
      <InviteCode busy={saving} onMessage={setFailure} />
      <PresentAccount />
    </AuthPage>
  );
}

/** Joining by a code isn't available yet: the form only says so. */
function InviteCode({ busy, onMessage }: { busy: boolean; onMessage: (text: string) => void }) {
  const t = useTranslations();
  // `undefined` means that the form is closed and only its button shows; an empty string means
  // that it is open with nothing typed yet. A test for a falsy value would mix up the two, and the
  // form would close when the user clears the field.
  const [code, setCode] = useState<string>();
  if (code === undefined) {
    return (
      <Button variant="ghost" className="w-full" onClick={() => setCode('')}>
        {t('auth.onboarding.haveInviteCode')}
      </Button>
    );
  }
  return (
    <form
      className="grid grid-cols-2 gap-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // The same condition as on the submit button: a code of spaces, or a creation that is
        // still running, brings no message.
        if (code.trim() && !busy) onMessage(t('auth.onboarding.inviteCodeComingSoon'));
      }}
    >
      <div className="col-span-2">
        <Input
          autoFocus
          aria-label={t('auth.onboarding.enterInviteCodePlaceholder')}
          placeholder={t('auth.onboarding.enterInviteCodePlaceholder')}
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
      </div>
      <Button
        type="button"
        variant="outline"
        onClick={() => {
          // Closing also discards the typed code, so the form opens empty the next time.
          setCode(undefined);
          // Empties the shared message line, whether it holds this form's text or that of a failed
          // creation.
          onMessage('');
        }}
      >
        {t('common.cancel')}
      </Button>
      <Button type="submit" disabled={busy || !code.trim()}>
        {t(busy ? 'auth.onboarding.joining' : 'auth.onboarding.join')}
      </Button>
    </form>
  );
}
