// What the user enters at the hosting service when the webhook can't be registered from here.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { ExternalLink } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { CopyField } from '@/components/ui/CopyField.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Webhook } from './use-webhook.ts';
import { getProviderWebhookSettingsUrl } from './webhook-state.ts';

export interface WebhookManualSetupProps {
  repository: CachedRepository;
  /**
   * Comes from the card's own useWebhook call, so both show the same secret and the same running
   * action.
   */
  webhook: Webhook;
  t: Translator;
}

/**
 * Has two stages, told apart by whether the secret is there. At first only a button is shown;
 * pressing it calls showSecret, and once the hook has stored the answer, the values to copy, the
 * events and the link to the service take the button's place. The secret is kept in the hook and
 * not here, so a component that is mounted anew with the same webhook shows it at once.
 */
export function WebhookManualSetup({ repository, webhook, t }: WebhookManualSetupProps) {
  // The button turns its spinner only for 'getSecret', but is disabled during every action,
  // because the hook keeps track of just one at a time.
  const { secret, running } = webhook;
  return (
    <div className="flex w-full flex-col items-start gap-3 rounded-md bg-muted p-3">
      <p className="max-w-prose">{t('repositories.webhook.manualSetupInstructions')}</p>
      {secret ? (
        <>
          <Value label="Webhook URL" value={secret.webhook_url} />
          <Value label="Secret" value={secret.webhook_secret} />
          {secret.events.length > 0 && (
            <div className="flex flex-wrap items-center gap-1.5">
              <span className="text-muted-foreground text-xs">{t('repositories.webhook.events')}</span>
              {secret.events.map((event) => (
                <StateTag key={event}>{event}</StateTag>
              ))}
            </div>
          )}
          <WebLink
            address={getProviderWebhookSettingsUrl(repository)}
            className="inline-flex items-center gap-1.5 rounded-sm [a&]:text-primary [a&]:hover:underline"
          >
            Open {repository.provider_type} webhook settings
            <ExternalLink className="size-3.5" />
          </WebLink>
        </>
      ) : (
        <Button
          variant="outline"
          size="sm"
          loading={running === 'getSecret'}
          disabled={running !== undefined}
          onClick={webhook.showSecret}
        >
          Show Webhook Configuration
        </Button>
      )}
    </div>
  );
}

/**
 * The label is used twice: as visible text above the field, and as the label passed to the field
 * itself.
 */
function Value({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex w-full flex-col gap-1">
      <span className="text-muted-foreground text-xs">{label}</span>
      <CopyField label={label} value={value} wrap className="bg-background" />
    </div>
  );
}
