// Buttons to sign in with an account of another provider.
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { handleOAuth, type OAuthProvider } from './browser-sign-in.ts';
import { GitHubIcon, GoogleIcon } from './provider-icons.tsx';
import { useBrowserSignIn } from './use-browser-sign-in.ts';

/**
 * Renders a button for each entry of this table. A click hands `start` a function that calls
 * `handleOAuth` with the entry's provider, so another provider needs an entry here and a member in
 * `OAuthProvider`.
 */
const PROVIDERS: readonly { provider: OAuthProvider; name: string; icon: React.ReactNode }[] = [
  { provider: 'github', name: 'GitHub', icon: <GitHubIcon /> },
  { provider: 'google', name: 'Google', icon: <GoogleIcon /> },
];

export function OAuthButtons() {
  // The buttons share one `start` and one `error`, so a single notice below them, across both
  // columns, serves them all.
  const { start, error } = useBrowserSignIn();
  return (
    <div className="grid grid-cols-2 gap-3">
      {PROVIDERS.map(({ provider, name, icon }) => (
        <Button
          key={provider}
          type="button"
          variant="outline"
          onClick={() => void start(() => handleOAuth(provider))}
        >
          {icon}
          {name}
        </Button>
      ))}
      <Notice className="col-span-2">{error}</Notice>
    </div>
  );
}
