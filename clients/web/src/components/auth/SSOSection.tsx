// The ways to sign in that the domain of the typed e-mail address offers: single sign-on in the browser, or a directory.
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import type { SSOConfigRecord } from '@/lib/account/sso-api.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { handleSSO } from './browser-sign-in.ts';
import { useBrowserSignIn } from './use-browser-sign-in.ts';

/**
 * Sorts the configurations of a domain by protocol. Those that open in the browser get a button
 * each, which runs `handleSSO` through the shared `start`; a directory gets a small form, whose
 * name and password go to the caller through `onLdapSubmit`. The caller also reports through
 * `ldapLoading` whether that sign-in is under way, whereas errors of the browser sign-in are shown
 * here.
 */
export interface SSOSectionProps {
  ssoConfigs: readonly SSOConfigRecord[];
  onLdapSubmit: (username: string, password: string) => void;
  ldapLoading: boolean;
}

/**
 * Both protocols continue on a page of the provider, so one kind of button serves them.
 */
const opensInBrowser = ({ protocol }: SSOConfigRecord) => protocol === 'oidc' || protocol === 'saml';

export function SSOSection({ ssoConfigs, onLdapSubmit, ldapLoading }: SSOSectionProps) {
  const t = useTranslations();
  const { start, error } = useBrowserSignIn();
  // A configuration whose protocol is neither one of these nor "ldap" isn't shown.
  const pages = ssoConfigs.filter(opensInBrowser);
  // Only the first directory gets a form, as `onLdapSubmit` passes no configuration that could
  // tell two apart. With "oidc", "ldap" and "ldap" the section shows one button, a line and one
  // form.
  const directory = ssoConfigs.find(({ protocol }) => protocol === 'ldap');
  return (
    <section
      aria-label={t('auth.sso.orSignInWithSSO')}
      className="flex flex-col gap-3 rounded-md border bg-muted/50 p-4"
    >
      <p className="text-center text-muted-foreground text-xs uppercase tracking-wide">
        {t('auth.sso.orSignInWithSSO')}
      </p>
      {pages.map((config) => (
        <Button
          key={`${config.protocol} ${config.name} ${config.provider_url}`}
          type="button"
          variant="outline"
          className="w-full"
          onClick={() => void start(() => handleSSO(config))}
        >
          {t('auth.sso.signInWith', { name: config.name })}
        </Button>
      ))}
      <Notice>{error}</Notice>
      {directory && pages.length > 0 && <hr />}
      {directory && <DirectoryForm name={directory.name} onSubmit={onLdapSubmit} loading={ldapLoading} />}
    </section>
  );
}

/**
 * The type of `onSubmit` is taken from the section's property, so the two can't drift apart.
 */
interface DirectoryFormProps {
  name: string;
  onSubmit: SSOSectionProps['onLdapSubmit'];
  loading: boolean;
}

/** It is inside the sign-in form and must not submit it, so its button isn't a submit button. */
function DirectoryForm({ name, onSubmit, loading }: DirectoryFormProps) {
  const t = useTranslations();
  // Folding removes the fields, but their values are held here in the component, so they are back
  // when it is unfolded.
  const [expanded, setExpanded] = useState(false);
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const label = t('auth.sso.signInWith', { name });
  const signIn = () => onSubmit(username, password);
  /** Otherwise Enter would submit the surrounding form, which has another name and password. */
  const signInOnEnter = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the characters and must not sign in.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // Comes before the check of `loading`: during a running sign-in, Enter must neither start a
    // second one nor reach the surrounding form.
    event.preventDefault();
    if (!loading) signIn();
  };
  return (
    <>
      <Button
        type="button"
        variant="ghost"
        className="w-full justify-between px-2"
        aria-expanded={expanded}
        onClick={() => setExpanded(!expanded)}
      >
        {label}
        <ChevronDown className={cn('transition-transform', expanded && 'rotate-180')} />
      </Button>
      {expanded && (
        <>
          <Input
            id="ldap-username"
            autoComplete="username"
            aria-label={t('auth.sso.ldapUsernamePlaceholder')}
            placeholder={t('auth.sso.ldapUsernamePlaceholder')}
            value={username}
            onChange={(event) => setUsername(event.target.value)}
            onKeyDown={signInOnEnter}
          />
          <Input
            id="ldap-password"
            type="password"
            autoComplete="current-password"
            aria-label={t('auth.loginPage.passwordLabel')}
            placeholder={t('auth.loginPage.passwordPlaceholder')}
            value={password}
            onChange={(event) => setPassword(event.target.value)}
            onKeyDown={signInOnEnter}
          />
          <Button type="button" variant="outline" className="w-full" loading={loading} onClick={signIn}>
            {label}
          </Button>
        </>
      )}
    </>
  );
}
