// The words of the agentfile language. Upper-case ones declare what a pod is, lower-case ones build its files.

export const DECL_KEYWORDS: ReadonlySet<string> = new Set([
  'AGENT',
  'EXECUTABLE',
  'CONFIG',
  'ENV',
  'REPO',
  'BRANCH',
  'GIT_CREDENTIAL',
  'MCP',
  'SKILLS',
  'SETUP',
  'ON',
  'OFF',
  'OPTIONAL',
  'REMOVE',
  'MODE',
  'CREDENTIAL',
  'PROMPT',
  'PROMPT_POSITION',
  'USE_ENV_BUNDLE',
  'BOOL',
  'STRING',
  'NUMBER',
  'SECRET',
  'TEXT',
  'SELECT',
]);

export const BUILD_KEYWORDS: ReadonlySet<string> = new Set([
  'arg',
  'file',
  'mkdir',
  'when',
  'if',
  'else',
  'for',
  'in',
  'and',
  'or',
  'not',
  'prepend',
  'append',
  'none',
]);

export const BOOLEANS: ReadonlySet<string> = new Set(['true', 'false']);

/** Words that a line may begin with. */
export const VALID_LINE_STARTERS: ReadonlySet<string> = new Set([
  'AGENT',
  'EXECUTABLE',
  'CONFIG',
  'ENV',
  'REPO',
  'BRANCH',
  'GIT_CREDENTIAL',
  'MCP',
  'SKILLS',
  'SETUP',
  'REMOVE',
  'MODE',
  'CREDENTIAL',
  'PROMPT',
  'PROMPT_POSITION',
  'USE_ENV_BUNDLE',
  'arg',
  'file',
  'mkdir',
  'when',
  'if',
  'else',
  'for',
]);

/** Line starters that mean nothing without a value. */
export const REQUIRES_VALUE: ReadonlySet<string> = new Set([
  'AGENT',
  'EXECUTABLE',
  'REPO',
  'BRANCH',
  'GIT_CREDENTIAL',
  'MODE',
  'CREDENTIAL',
  'PROMPT',
  'PROMPT_POSITION',
]);

export const VALID_MODES: ReadonlySet<string> = new Set(['pty', 'acp']);
