// How much of what the plan includes is used.
import { Card } from '@/components/ui/Card.tsx';
import { Progress } from '@/components/ui/Progress.tsx';
import type { BillingUsageRecord } from '@/lib/billing/billing-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { formatLimit, getUsagePercent, NEARLY_FULL } from './plan-looks.ts';

export function UsageCard({ usage, t }: { usage: Partial<BillingUsageRecord>; t: Translator }) {
  const text = (key: string) => t(`settings.billingPage.${key}`);
  // Minutes are rounded for display, 12.6 to 13. The ?? 0 has to come before the rounding:
  // Math.round(undefined) is NaN, which the defaults in the map below wouldn't replace, as they
  // apply to undefined only.
  const rows = [
    { label: text('podMinutes'), used: Math.round(usage.pod_minutes ?? 0), max: usage.included_pod_minutes },
    { label: text('teamMembers'), used: usage.users, max: usage.max_users },
    { label: 'Runners', used: usage.runners, max: usage.max_runners },
    { label: text('repositories'), used: usage.repositories, max: usage.max_repositories },
  ];
  return (
    <Card title={text('usage')}>
      <ul className="flex flex-col gap-4">
        {rows.map(({ label, used = 0, max = 0 }) => {
          // A limit of -1 gives 0 and an empty bar, with the text for unlimited beside it. 95 of
          // 100 is critical, while exactly 90 isn't yet.
          const percent = getUsagePercent(used, max);
          return (
            <li key={label}>
              <p className="mb-1.5 flex justify-between gap-4">
                <span>{label}</span>
                <span className="text-muted-foreground tabular-nums">
                  {used} / {formatLimit(max, t)}
                </span>
              </p>
              <Progress aria-label={label} value={percent} isCritical={percent > NEARLY_FULL} />
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
