// The token usage of an organisation's agents, aggregated by the service.

import {
  type GetDashboardResponse,
  type TokenUsageByAgent,
  type TokenUsageByModel,
  type TokenUsageByUser,
  type TokenUsagePoint,
  TokenUsageService,
  type TokenUsageSummary,
} from '@corvantile/schema/token_usage';
import { call, type Id, optionalId64 } from '@/lib/requests/service-call.ts';

/**
 * `TOKEN_KINDS` refers to these fields by name, so a renamed or added one has to be matched there.
 */
export interface TokenCounts {
  input_tokens: number;
  output_tokens: number;
  cache_creation_tokens: number;
  cache_read_tokens: number;
}

/**
 * The total is the one the service sends. It isn't added up from the four counts here.
 */
export interface TokenSummaryRecord extends TokenCounts {
  total_tokens: number;
}

/**
 * Points carry no total, unlike the summary and the rows by agent, user and model.
 */
export interface TokenPointRecord extends TokenCounts {
  /** The start of its day, week or month. */
  period: string;
}

export interface AgentUsageRecord extends TokenSummaryRecord {
  agent_slug: string;
}

export interface UserUsageRecord extends TokenSummaryRecord {
  user_id: number;
  username: string;
  email: string;
}

export interface ModelUsageRecord extends TokenSummaryRecord {
  /** May be blank. */
  model: string;
}

/**
 * Only the summary can be missing. The lists are always arrays, empty when the reply has no rows.
 */
export interface TokenUsageDashboard {
  summary?: TokenSummaryRecord;
  time_series: TokenPointRecord[];
  by_agent: AgentUsageRecord[];
  by_user: UserUsageRecord[];
  by_model: ModelUsageRecord[];
}

export interface DashboardQuery {
  orgSlug: string;
  /** ISO 8601, UTC. */
  startTime?: string;
  endTime?: string;
  granularity?: string;
  agentSlug?: string;
  userId?: Id;
  model?: string;
}

/**
 * Just the four counts, so that the summary, the points and the rows of all three groupings can
 * share one conversion.
 */
type CountsMessage = Pick<
  TokenUsageSummary,
  'inputTokens' | 'outputTokens' | 'cacheCreationTokens' | 'cacheReadTokens'
>;

/**
 * `Number()` turns 64-bit integers into plain numbers that can be added and formatted. They are
 * exact up to 2^53 - 1.
 */
function fromProtoCounts(counts: CountsMessage): TokenCounts {
  return {
    input_tokens: Number(counts.inputTokens),
    output_tokens: Number(counts.outputTokens),
    cache_creation_tokens: Number(counts.cacheCreationTokens),
    cache_read_tokens: Number(counts.cacheReadTokens),
  };
}

/**
 * A missing summary stays undefined. One whose counts are all 0 is still an object, so it gives a
 * record of zeros, and callers can tell the two apart.
 */
export function fromProtoSummary(summary: TokenUsageSummary | undefined): TokenSummaryRecord | undefined {
  return summary && { ...fromProtoCounts(summary), total_tokens: Number(summary.totalTokens) };
}

export function fromProtoTimeSeries(point: TokenUsagePoint): TokenPointRecord {
  return { period: point.period, ...fromProtoCounts(point) };
}

export function fromProtoByAgent(row: TokenUsageByAgent): AgentUsageRecord {
  return { agent_slug: row.agentSlug, ...fromProtoCounts(row), total_tokens: Number(row.totalTokens) };
}

export function fromProtoByUser(row: TokenUsageByUser): UserUsageRecord {
  return {
    user_id: Number(row.userId),
    username: row.username,
    email: row.email,
    ...fromProtoCounts(row),
    total_tokens: Number(row.totalTokens),
  };
}

/**
 * A blank model name is passed on as it is, so whoever displays the row has to choose a text for
 * it.
 */
export function fromProtoByModel(row: TokenUsageByModel): ModelUsageRecord {
  return { model: row.model, ...fromProtoCounts(row), total_tokens: Number(row.totalTokens) };
}

/**
 * Keeps the order of the rows as the service sent them.
 */
function fromProtoDashboard(reply: GetDashboardResponse): TokenUsageDashboard {
  return {
    summary: fromProtoSummary(reply.summary),
    time_series: reply.timeSeries.map(fromProtoTimeSeries),
    by_agent: reply.byAgent.map(fromProtoByAgent),
    by_user: reply.byUser.map(fromProtoByUser),
    by_model: reply.byModel.map(fromProtoByModel),
  };
}

/**
 * `userId` is taken out of the query because it alone needs converting, to an optional 64-bit id.
 * The other fields go into the request under their own names. A failed call rejects the returned
 * promise, since nothing is caught here.
 */
export async function getDashboard({ userId, ...query }: DashboardQuery): Promise<TokenUsageDashboard> {
  const reply = await call(TokenUsageService.method.getDashboard, { ...query, userId: optionalId64(userId) });
  return fromProtoDashboard(reply);
}
