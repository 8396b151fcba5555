// The four kinds of tokens in their usual order, each with its colour.
import type { TokenCounts } from './token-usage-client.ts';

export interface TokenKind {
  field: keyof TokenCounts;
  /** A catalog key below "settings.usagePage". */
  labelKey: string;
  color: string;
}

/** The palettes define a light and a dark variant of each. */
export const chartColors = {
  input: 'var(--chart-1)',
  output: 'var(--chart-2)',
  cacheCreation: 'var(--chart-3)',
  cacheRead: 'var(--chart-4)',
};

export const TOKEN_KINDS: readonly TokenKind[] = [
  { field: 'input_tokens', labelKey: 'inputTokens', color: chartColors.input },
  { field: 'output_tokens', labelKey: 'outputTokens', color: chartColors.output },
  { field: 'cache_creation_tokens', labelKey: 'cacheCreationTokens', color: chartColors.cacheCreation },
  { field: 'cache_read_tokens', labelKey: 'cacheReadTokens', color: chartColors.cacheRead },
];
