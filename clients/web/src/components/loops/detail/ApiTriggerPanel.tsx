// A command to copy that starts the loop from a script. Only the API key has to be filled in.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { ArrowUpRight } from 'lucide-react';
import { settingsRoute } from '@/components/settings/settings-location.ts';
import { Card } from '@/components/ui/Card.tsx';
import { CopyField } from '@/components/ui/CopyField.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { serviceAddress } from '@/lib/session/server-url.ts';

/**
 * Builds one shell command over four lines. The separator ends each line but the last with a
 * backslash, then indents the next by two spaces, so the shell reads them all as a single `curl`
 * call. A part added to the array gets its continuation by itself. The request carries no body:
 * the loop is named by its slug in the path alone.
 */
function triggerCommand(orgSlug: string, loopSlug: string): string {
  return [
    'curl -X POST',
    serviceAddress(`/api/v1/ext/orgs/${orgSlug}/loops/${loopSlug}/trigger`),
    '-H "X-API-Key: cvk_your_api_key"',
    '-H "Content-Type: application/json"',
  ].join(' \\\n  ');
}

/**
 * The command follows the props, so it changes with the loop's slug. The link leads to the API
 * keys of the same organisation.
 */
export function ApiTriggerPanel({ loop, orgSlug }: { loop: CachedLoop; orgSlug: string }) {
  const t = useTranslations('loops');
  return (
    <Card title={t('apiTrigger')} description={t('apiTriggerDesc')}>
      <h3 className="mb-1 text-muted-foreground text-xs">{t('curlExample')}</h3>
      <CopyField label={t('curlExample')} value={triggerCommand(orgSlug, loop.slug)} wrap />
      <p className="mt-2 text-muted-foreground text-xs">{t('apiKeyHint')}</p>
      <Link
        href={settingsRoute(orgSlug, { scope: 'organization', tab: 'api-keys' })}
        className="focus-ring mt-2 inline-flex items-center gap-1 rounded-sm text-primary hover:underline"
      >
        {t('manageApiKeys')}
        <ArrowUpRight className="size-3.5" />
      </Link>
    </Card>
  );
}
