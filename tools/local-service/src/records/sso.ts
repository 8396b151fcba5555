// E-mail domains with single sign-on. Sign in as anybody@<domain> to try one.

export interface SsoConfig {
  domain: string;
  name: string;
  protocol: 'oidc' | 'saml' | 'ldap';
  /** Users of this domain may not sign in otherwise. */
  enforceSso: boolean;
}

export const SSO_CONFIGS: readonly SsoConfig[] = [
  { domain: 'sso.example', name: 'Example Identity', protocol: 'oidc', enforceSso: false },
  { domain: 'sso.example', name: 'Example Directory', protocol: 'ldap', enforceSso: false },
  { domain: 'only-sso.example', name: 'Strict Identity', protocol: 'saml', enforceSso: true },
];
