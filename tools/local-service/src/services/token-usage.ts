// Model tokens that an organisation's agents consumed, added up for its dashboard.
import { TokenUsageService } from '@corvantile/schema/token_usage';
import type { Service } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import { users } from '../records/accounts.ts';
import { type Tokens, tokenUsage, type UsageRecord } from '../records/token-usage.ts';

/**
 * Answers the dashboard call from daily usage records and seeds the store with sample ones. After
 * the admin check, one filter narrows the records by organisation, days and the optional choices;
 * the summary, the time series and the rankings are computed from that same list, so their totals
 * agree. Days are YYYY-MM-DD strings in UTC, which lets ranges and sorting work by comparing text.
 */
export const tokenUsageService: Service = {
  routes(router, { store, access }) {
    router.service(TokenUsageService, {
      getDashboard({ orgSlug, startTime, endTime, granularity, agentSlug, model, userId }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        // Both ends are inclusive whole days: an end time of 00:00 still takes in that entire UTC
        // day. An empty bound becomes an extreme day string, which leaves that side open.
        const [from, to] = [dayOf(startTime, '0000-01-01'), dayOf(endTime, '9999-12-31')];
        const used = tokenUsage(store).filter(
          (record) =>
            record.orgId === org.id &&
            record.day >= from &&
            record.day <= to &&
            (!agentSlug || record.agentSlug === agentSlug) &&
            (!model || record.model === model) &&
            (userId === undefined || record.userId === userId),
        );
        // Periods without usage are missing from the series, not zero. With weeks or months the
        // first period may begin before the range: from Wednesday 2024-05-15 on, the first week is
        // labelled 2024-05-13 but holds no earlier records than the 15th.
        return {
          summary: sumOf(used),
          timeSeries: [...Map.groupBy(used, ({ day }) => startOf(day, granularity))]
            .sort(([a], [b]) => a.localeCompare(b))
            .map(([day, records]) => ({ period: `${day}T00:00:00.000Z`, ...sumOf(records) })),
          byAgent: largestFirst(used, (record) => record.agentSlug).map(([slug, sum]) => ({
            agentSlug: slug,
            ...sum,
          })),
          byUser: largestFirst(used, (record) => record.userId).map(([id, sum]) => {
            // A user who is not in the store keeps the row, without name or address, so that
            // byUser still adds up to the summary.
            const user = users(store).get(id);
            return { userId: id, username: user?.username, email: user?.email, ...sum };
          }),
          byModel: largestFirst(used, (record) => record.model).map(([name, sum]) => ({
            model: name,
            ...sum,
          })),
        };
      },
    });
  },

  seed({ store }, { org, people, minutesAgo }) {
    const habits = [
      { agentSlug: 'claude-code', model: 'opus', people: [0, 1, 2, 3], weight: 9 },
      { agentSlug: 'claude-code', model: 'sonnet', people: [2, 4, 5], weight: 6 },
      { agentSlug: 'codex-cli', model: 'codex', people: [1, 3], weight: 4 },
      { agentSlug: 'gemini-cli', model: 'pro', people: [4], weight: 2 },
      { agentSlug: 'aider', model: '', people: [6], weight: 1 },
    ];
    for (let age = 100; age >= 0; age--) {
      const day = minutesAgo(age * 1440).slice(0, 10);
      const isWeekend = [0, 6].includes(new Date(day).getUTCDay());
      for (const [index, habit] of habits.entries()) {
        for (const person of habit.people) {
          // A steady wave with its own rhythm for each of them, so that the charts have a shape.
          const wave = 1.4 + Math.sin((age + index * 5 + person * 3) / 6) + (100 - age) / 80;
          // The wave stays between 0.4 and 3.65, so amounts are positive. With wave 2 and weight 9
          // a weekday gets 162000 and a weekend day 16200. BigInt throws on a fraction, hence the
          // rounding first.
          const amount = BigInt(Math.round(wave * habit.weight * (isWeekend ? 900 : 9_000)));
          tokenUsage(store).add({
            orgId: org.id,
            day,
            agentSlug: habit.agentSlug,
            model: habit.model,
            userId: people[person]!.id,
            inputTokens: amount * 4n,
            outputTokens: amount,
            cacheCreationTokens: amount * 2n,
            cacheReadTokens: amount * 31n,
          });
        }
      }
    }
  },
};

function sumOf(records: readonly Tokens[]): Tokens & { totalTokens: bigint } {
  const sum = { inputTokens: 0n, outputTokens: 0n, cacheCreationTokens: 0n, cacheReadTokens: 0n };
  for (const record of records) {
    sum.inputTokens += record.inputTokens;
    sum.outputTokens += record.outputTokens;
    sum.cacheCreationTokens += record.cacheCreationTokens;
    sum.cacheReadTokens += record.cacheReadTokens;
  }
  const { inputTokens, outputTokens, cacheCreationTokens, cacheReadTokens } = sum;
  return { ...sum, totalTokens: inputTokens + outputTokens + cacheCreationTokens + cacheReadTokens };
}

/**
 * Sort accepts no bigint from its comparison, so the difference is converted; rounding cannot
 * change its sign. Equal totals keep the order in which their keys first appeared.
 */
function largestFirst<K>(records: readonly UsageRecord[], key: (record: UsageRecord) => K) {
  return [...Map.groupBy(records, key)]
    .map(([name, group]) => [name, sumOf(group)] as const)
    .sort(([, a], [, b]) => Number(b.totalTokens - a.totalTokens));
}

function dayOf(time: string, whenEmpty: string): string {
  if (!time) return whenEmpty;
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) throw invalid(`"${time}" is no time`);
  // An offset can move the day: 2024-05-01T01:00+02:00 becomes 2024-04-30.
  return date.toISOString().slice(0, 10);
}

/** The first day of the day's week (Monday) or month. */
function startOf(day: string, granularity: string): string {
  if (granularity === 'month') return `${day.slice(0, 7)}-01`;
  if (granularity !== 'week') return day;
  const date = new Date(day);
  // Monday goes back 0 days and Sunday 6. Wednesday 2024-05-01 goes back (3 + 6) % 7 = 2, and
  // setUTCDate(-1) rolls over to 2024-04-29.
  date.setUTCDate(date.getUTCDate() - ((date.getUTCDay() + 6) % 7));
  return date.toISOString().slice(0, 10);
}
