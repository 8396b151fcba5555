// The sums of the chosen time: one card for each kind of tokens, and one for all of them.
import type { Translator } from '@/lib/i18n/translations.tsx';
import { TOKEN_KINDS } from '@/lib/usage/token-kinds.ts';
import type { TokenSummaryRecord } from '@/lib/usage/token-usage-client.ts';
import { formatNumber, formatTokenCount } from '@/lib/usage/usage-texts.ts';

export interface UsageOverviewCardsProps {
  summary: TokenSummaryRecord | undefined;
  t: Translator;
}

export function UsageOverviewCards({ summary, t }: UsageOverviewCardsProps) {
  const text = (key: string) => t(`settings.usagePage.${key}`);
  return (
    <dl className="grid @3xl:grid-cols-5 @lg:grid-cols-3 grid-cols-2 gap-3">
      {TOKEN_KINDS.map(({ field, labelKey, color }) => (
        <StatCard key={field} label={text(labelKey)} value={summary?.[field] ?? 0} color={color} />
      ))}
      <StatCard label={text('totalTokens')} value={summary?.total_tokens ?? 0} />
    </dl>
  );
}

export interface StatCardProps {
  label: string;
  value: number;
  /** By default that of normal text. */
  color?: string;
}

export function StatCard({ label, value, color }: StatCardProps) {
  return (
    <div className="flex min-w-0 flex-col justify-between gap-1 rounded-md border p-3">
      <dt className="text-muted-foreground text-xs">{label}</dt>
      <dd
        className="font-bold text-[20px]/7 tabular-nums"
        style={{ color: color && legible(color) }}
        title={formatNumber(value)}
      >
        {formatTokenCount(value)}
      </dd>
    </div>
  );
}

/** Mixed with the text's colour: pure yellow is too pale to read on a light background. */
function legible(color: string): string {
  return `color-mix(in oklab, ${color} 90%, var(--foreground))`;
}
