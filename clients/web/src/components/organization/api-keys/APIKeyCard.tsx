// One key: its scopes, its expiration, and when it was used last.
import { Ban, KeyRound, Pencil } from 'lucide-react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ApiKey } from '@/lib/organization/api-key-client.ts';
import { apiKeyState, formatRelativeTime } from './api-key-state.ts';

/**
 * The card changes nothing itself: it reports clicks, and its owner carries them out and says
 * through `revoking` when the request is under way.
 */
export interface APIKeyCardProps {
  apiKey: ApiKey;
  onEdit: () => void;
  onRevoke: () => void;
  revoking: boolean;
  t: Translator;
}

/**
 * Returns a fragment of three parts, icon, details and buttons. The element around it has to be a
 * flex container, or the classes for shrinking and alignment have no effect.
 */
export function APIKeyCard({ apiKey, onEdit, onRevoke, revoking, t }: APIKeyCardProps) {
  // `isEnabled` alone decides whether the revoke button exists: a disabled key can still be
  // edited, and an expired one that is still enabled can still be revoked. The expiration is shown
  // in the locale and time zone of the browser.
  const { name, keyPrefix, scopes, isEnabled, lastUsedAt, expiresAt } = apiKey;
  // Gives the tag both its tone and the key of its text, so the two cannot disagree.
  const state = apiKeyState(apiKey);
  // Also called for a key without a last use; the result then stands alone instead of being put
  // into the "last used" sentence, so it has to read well by itself.
  const lastUse = formatRelativeTime(lastUsedAt, t);
  const text = (key: string, values?: Record<string, string>) => t(`settings.apiKeys.${key}`, values);
  return (
    <>
      <KeyRound aria-hidden="true" className="size-4 shrink-0 self-start text-muted-foreground" />
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <p className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 break-words font-medium">{name}</span>
          <code className="shrink-0 font-mono text-muted-foreground text-xs">{keyPrefix}...</code>
          <StateTag tone={state.tone} className="shrink-0">
            {text(state.text)}
          </StateTag>
        </p>
        <p className="flex flex-wrap gap-1">
          {scopes.map((scope) => (
            <code
              key={scope}
              className="rounded-sm bg-muted px-1.5 font-mono text-muted-foreground text-xs/5"
            >
              {scope}
            </code>
          ))}
        </p>
        <p className="text-muted-foreground text-xs">
          {lastUsedAt ? text('lastUsed', { time: lastUse }) : lastUse}
          {' · '}
          {expiresAt
            ? text('expiresAt', { date: new Date(expiresAt).toLocaleDateString() })
            : text('neverExpires')}
        </p>
      </div>
      <div className="flex gap-1 self-start">
        <IconButton label={text('editDialog.title')} onClick={onEdit}>
          <Pencil />
        </IconButton>
        {isEnabled && (
          <IconButton
            label={text('revokeDialog.title')}
            className="text-destructive hover:text-destructive"
            busy={revoking}
            onClick={onRevoke}
          >
            <Ban />
          </IconButton>
        )}
      </div>
    </>
  );
}
