// A loop's settings, and how to start it through the API.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import {
  Bot,
  Box,
  Clock,
  History,
  type LucideIcon,
  MessagesSquare,
  Repeat,
  Split,
  Webhook,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ApiTriggerPanel } from './ApiTriggerPanel.tsx';

/**
 * Lays out two panels, side by side in a wide window and stacked in a narrow one: the loop's
 * settings as read-only rows, and the panel for starting it through the API. ConfigPanel turns the
 * fields of the record into translated texts and hands each to ConfigRow, which gives them a
 * common look. The settings hold no state of their own, so they follow whatever record the parent
 * passes in.
 */
export function LoopConfigSection({ loop, orgSlug }: { loop: CachedLoop; orgSlug: string }) {
  return (
    <div className="grid items-start gap-4 xl:grid-cols-2">
      <ConfigPanel loop={loop} />
      <ApiTriggerPanel loop={loop} orgSlug={orgSlug} />
    </div>
  );
}

/**
 * Translation keys by concurrency policy. A value without an entry falls back to 'policyReplace'
 * where the map is read, so a further policy would be shown under that name until it gets an entry
 * here.
 */
const POLICIES: Readonly<Record<string, string>> = { skip: 'policySkip', queue: 'policyQueue' };

function ConfigPanel({ loop }: { loop: CachedLoop }) {
  const t = useTranslations('loops');
  // An empty or absent cron expression gives the on-demand text, and an empty or absent callback
  // address leaves its row out. The row for retained runs is hidden at 0. It's tested with `> 0`,
  // since React would print the bare 0 that `max_retained_runs && …` yields.
  const { cron_expression, callback_url, max_retained_runs } = loop;
  return (
    <Card title={t('configuration')}>
      <dl className="flex flex-col">
        <ConfigRow icon={Bot} label={t('mode')}>
          {t(loop.execution_mode === 'autopilot' ? 'modeAutopilot' : 'modeDirect')}
        </ConfigRow>
        <ConfigRow icon={Box} label={t('sandbox')}>
          {t(loop.sandbox_strategy === 'persistent' ? 'sandboxPersistent' : 'sandboxFresh')}
        </ConfigRow>
        <ConfigRow icon={Split} label={t('concurrency')}>
          {t(POLICIES[loop.concurrency_policy] ?? 'policyReplace')}
        </ConfigRow>
        <ConfigRow icon={Clock} label={t('timeout')}>
          {loop.timeout_minutes} {t('minutes')}
        </ConfigRow>
        <ConfigRow icon={MessagesSquare} label={t('sessionLabel')}>
          {t(loop.session_persistence ? 'sessionKeep' : 'sessionFresh')}
        </ConfigRow>
        <ConfigRow icon={Split} label={t('maxConcurrent')}>
          {loop.max_concurrent_runs}
        </ConfigRow>
        {max_retained_runs > 0 && (
          <ConfigRow icon={History} label={t('maxRetainedRuns')}>
            {max_retained_runs}
          </ConfigRow>
        )}
        <ConfigRow icon={Repeat} label={t('triggerLabel')}>
          {cron_expression ? (
            <>
              <code className="rounded-sm bg-muted px-1.5 py-0.5 font-mono text-xs">{cron_expression}</code>{' '}
              UTC
            </>
          ) : (
            <span className="text-muted-foreground">{t('onDemand')}</span>
          )}
        </ConfigRow>
        {callback_url && (
          <ConfigRow icon={Webhook} label={t('webhookUrl')}>
            <span className="font-mono text-xs" title={callback_url}>
              {callback_url}
            </span>
          </ConfigRow>
        )}
      </dl>
      <div className="mt-3 border-t pt-3">
        <h3 className="text-muted-foreground text-xs">{t('prompt')}</h3>
        <pre className="wrap-anywhere mt-1 max-h-40 select-text overflow-y-auto whitespace-pre-wrap font-mono text-xs">
          {loop.prompt_template}
        </pre>
      </div>
    </Card>
  );
}

interface ConfigRowProps {
  icon: LucideIcon;
  label: string;
  children: ReactNode;
}

/**
 * The icon is renamed because JSX takes a tag in lower case for an HTML element. The row has a
 * fixed height: icon and label keep their size, and the value gets the rest and is cut off when
 * too long. That's why the callback address also carries a `title` with its full text.
 */
function ConfigRow({ icon: Icon, label, children }: ConfigRowProps) {
  return (
    <div className="flex h-8 items-center gap-2">
      <Icon className="size-4 shrink-0 text-muted-foreground" />
      <dt className="shrink-0 text-muted-foreground">{label}</dt>
      <dd className="min-w-0 flex-1 select-text truncate text-right tabular-nums">{children}</dd>
    </div>
  );
}
