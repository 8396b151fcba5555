// Chooses the source: one of the user's git connections, or entry by hand.
import { PencilLine } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { GitProviderIcon } from '../GitProviderIcon.tsx';
import type { StepProps } from './StepHead.tsx';

/**
 * Offers the ways into an import: a connection to browse, or a form to fill in. While the
 * connections load, a spinner stands in for both. Afterwards the list of connections, a retry
 * button or a hint to add one is shown, depending on what came back, and manual entry follows in
 * each case. Every choice calls the wizard, which changes the step, and the dialog then replaces
 * this component.
 */
const choiceLook =
  'focus-ring flex min-w-0 cursor-default items-start gap-3 rounded-md border p-3 text-left hover:bg-accent';

/**
 * Going back from browsing or manual entry leads here again. The connections belong to the wizard
 * and not to this component, so they are not loaded anew for that.
 */
export function SourceStep({ wizard, t }: StepProps) {
  // The providers have passed canBrowse already: an inactive connection, or one with neither an
  // identity nor a bot token, is not among them. The list can therefore be empty although the user
  // has connections.
  const { providers, loadingProviders, errors } = wizard.state;
  const text = (key: string) => t(`repositories.modal.${key}`);
  // An empty list has two meanings. With errors.source set the load failed, the dialog's notice
  // says so, and the button loads again; without it there is no connection to browse, and the link
  // leads to the settings. The link also closes the dialog, which would otherwise stay open over
  // the page it leads to. Manual entry stays possible after a failed load, since it needs no
  // connection.
  return (
    <>
      <p className="text-muted-foreground">{text('selectSourceHint')}</p>
      {loadingProviders ? (
        <CenteredSpinner className="h-40" />
      ) : (
        <>
          <h3 className="font-medium">{text('yourConnections')}</h3>
          {providers.length > 0 && (
            <ul className="grid grid-cols-2 gap-2">
              {providers.map((provider) => (
                <li key={provider.id} className="flex min-w-0">
                  <button
                    type="button"
                    onClick={() => wizard.selectProvider(provider)}
                    className={cn(choiceLook, 'flex-1')}
                  >
                    <GitProviderIcon provider={provider.provider_type} className="mt-0.5" />
                    <span className="min-w-0 flex-1">
                      <span className="flex items-center gap-2">
                        <span className="min-w-0 truncate font-medium" title={provider.name}>
                          {provider.name}
                        </span>
                        {provider.has_identity && <StateTag tone="success">OAuth</StateTag>}
                      </span>
                      <span className="block truncate text-muted-foreground text-xs">
                        {provider.base_url}
                      </span>
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          )}
          {providers.length === 0 &&
            (errors.source ? (
              <Button
                type="button"
                variant="outline"
                size="sm"
                className="self-start"
                onClick={wizard.loadProviders}
              >
                {t('repositories.webhook.tryAgain')}
              </Button>
            ) : (
              <p className="text-muted-foreground">
                {text('noConnections')}{' '}
                <Link
                  href="/settings/git"
                  onClick={wizard.close}
                  className="focus-ring rounded-sm text-primary hover:underline"
                >
                  {text('addOne')}
                </Link>{' '}
                {text('toBrowse')}
              </p>
            ))}
          <div className="flex items-center gap-3 text-muted-foreground text-xs before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
            {text('or')}
          </div>
          <button type="button" onClick={wizard.enterManually} className={choiceLook}>
            <PencilLine className="mt-0.5 size-4 shrink-0" />
            <span className="min-w-0">
              <span className="block font-medium">{text('enterManually')}</span>
              <span className="block text-muted-foreground text-xs">{text('enterManuallyHint')}</span>
            </span>
          </button>
        </>
      )}
    </>
  );
}
