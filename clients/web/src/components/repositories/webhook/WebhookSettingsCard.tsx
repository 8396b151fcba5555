// The webhook by which the hosting service reports merge requests and pipelines: its status and its actions.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { CircleCheck, CircleX, RefreshCw, Trash2, TriangleAlert } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Fact, Facts } from '@/components/ui/RailSection.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import type { WebhookStatusRecord } from '@/lib/repositories/repository-client.ts';
import { localMoment } from '@/lib/time/local-moment.ts';
import { useWebhook, type Webhook } from './use-webhook.ts';
import { WebhookManualSetup } from './WebhookManualSetup.tsx';
import { webhookChoices, webhookState } from './webhook-state.ts';

export interface WebhookSettingsCardProps {
  /**
   * Its id selects the webhook; its path, address and kind of service are needed for the manual
   * setup.
   */
  repository: CachedRepository;
  /** After every change of the webhook. */
  onStatusChange?: () => void;
  className?: string;
}

/**
 * Makes the single useWebhook call and hands its result down, so the parts below hold no state of
 * their own. A known status is shown together with its actions, even while it is loaded again.
 * Without a status there is either the loading line or, once loading has ended, a button to try
 * again. The error notice stands above all of these and doesn't hide them.
 */
export function WebhookSettingsCard({ repository, onStatusChange, className }: WebhookSettingsCardProps) {
  const t = useTranslations();
  const webhook = useWebhook(t, repository.id, onStatusChange);
  // An undefined running means that no action is under way. Refresh is disabled during loading and
  // during actions, so it can't overlap with the refetch that ends an action.
  const { status, loading, running, error } = webhook;
  // The box has a tabIndex of -1: it can receive focus from code without becoming a stop for the
  // Tab key.
  const box = useRef<HTMLDivElement>(null);
  // Some buttons disappear after they were pressed.
  useKeptFocus(box);
  return (
    <Card
      title={t('repositories.webhook.title')}
      className={className}
      actions={
        <IconButton
          label={t('common.refresh')}
          disabled={loading || running !== undefined}
          onClick={webhook.load}
        >
          <RefreshCw className={cn(loading && 'animate-spin')} />
        </IconButton>
      }
    >
      <div ref={box} tabIndex={-1} className="flex flex-col items-start gap-4 outline-none">
        <Notice className="w-full">{error}</Notice>
        {status && (
          <>
            <WebhookStatusDisplay status={status} t={t} />
            <WebhookActiveInfo status={status} t={t} />
            {status.needs_manual_setup && (
              <WebhookManualSetup repository={repository} webhook={webhook} t={t} />
            )}
            {!status.registered && !status.needs_manual_setup && (
              <p className="text-muted-foreground">{t('repositories.webhook.notRegisteredDescription')}</p>
            )}
            <WebhookActions status={status} webhook={webhook} t={t} />
          </>
        )}
        {!status && loading && (
          <output className="flex items-center gap-2 text-muted-foreground">
            <Spinner size="sm" />
            {t('repositories.webhook.loading')}
          </output>
        )}
        {!status && !loading && (
          <Button variant="outline" size="sm" onClick={webhook.load}>
            {t('repositories.webhook.retry')}
          </Button>
        )}
      </div>
    </Card>
  );
}

/**
 * Looked up with the result of webhookState, so the keys must match the WebhookState names; a new
 * state without an entry here fails type checking in WebhookStatusDisplay. The const assertion
 * keeps each tone a literal instead of a plain string.
 */
const STATES = {
  registered: { tone: 'success', icon: <CircleCheck /> },
  needsManualSetup: { tone: 'warning', icon: <TriangleAlert /> },
  notRegistered: { tone: 'destructive', icon: <CircleX /> },
} as const;

interface StatusProps {
  status: WebhookStatusRecord;
  t: Translator;
}

/**
 * The state's name picks the look and also ends the translation key, as in
 * 'repositories.webhook.status.needsManualSetup', so renaming a state means renaming its text. The
 * last error is shown in every state, even for a webhook that counts as registered.
 */
export function WebhookStatusDisplay({ status, t }: StatusProps) {
  const state = webhookState(status);
  return (
    <div>
      <StateTag {...STATES[state]}>{t(`repositories.webhook.status.${state}`)}</StateTag>
      {status.last_error && (
        <p className="mt-1 break-words text-muted-foreground text-xs">{status.last_error}</p>
      )}
    </div>
  );
}

/**
 * Shows the details only of a working webhook. One that is registered but inactive, or that still
 * needs manual setup, gives nothing here. Each fact is left out on its own when its value is
 * missing or its list is empty.
 */
export function WebhookActiveInfo({ status, t }: StatusProps) {
  if (webhookState(status) !== 'registered') return null;
  // Formatted before rendering, so that the whole fact can be dropped when there is no moment to
  // show.
  const since = localMoment(status.registered_at);
  return (
    <Facts>
      {status.webhook_url && (
        <Fact label="URL" mono>
          {status.webhook_url}
        </Fact>
      )}
      {status.events.length > 0 && (
        <Fact label={t('repositories.webhook.events')}>{status.events.join(', ')}</Fact>
      )}
      {since && <Fact label="Registered">{since}</Fact>}
    </Facts>
  );
}

/**
 * The register button is present in every state and only its text and weight change; the other two
 * come and go with webhookChoices. For an active webhook without manual setup it is an outlined
 * 'reregister' beside delete; for one never registered it is a filled 'register' on its own.
 */
export function WebhookActions({ status, webhook, t }: StatusProps & { webhook: Webhook }) {
  const { running } = webhook;
  // All three register texts lead to the same webhook.register call; the choice affects the
  // wording, not the request.
  const choices = webhookChoices(status);
  // One running action disables all the buttons. This matters because run in useWebhook doesn't
  // itself turn down a second call.
  const isBusy = running !== undefined;
  // Also receives choices.register as a key, so 'register', 'tryAgain' and 'reregister' each need
  // a text under repositories.webhook.
  const text = (key: string) => t(`repositories.webhook.${key}`);
  return (
    <div className="flex flex-wrap gap-2">
      {choices.markConfigured && (
        <Button
          size="sm"
          loading={running === 'markConfigured'}
          disabled={isBusy}
          onClick={webhook.markConfigured}
        >
          {text('markConfigured')}
        </Button>
      )}
      <Button
        size="sm"
        variant={choices.register === 'register' ? 'default' : 'outline'}
        loading={running === 'register'}
        disabled={isBusy}
        onClick={webhook.register}
      >
        {text(choices.register)}
      </Button>
      {choices.delete && (
        <Button
          size="sm"
          variant="ghost"
          className="text-destructive hover:text-destructive"
          loading={running === 'delete'}
          disabled={isBusy}
          onClick={webhook.remove}
        >
          <Trash2 />
          {text('delete')}
        </Button>
      )}
    </div>
  );
}
