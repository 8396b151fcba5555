// Offers what may follow the cursor in agentfile text: keywords, an agent's settings, and names that the user has.

import {
  type Completion,
  type CompletionContext,
  type CompletionResult,
  type CompletionSource,
  pickedCompletion,
} from '@codemirror/autocomplete';
import type { EditorView } from '@codemirror/view';
import type { ConfigField } from '@/lib/agents/agent-client.ts';

/** What may be offered beyond the language's own words. */
export interface AgentfileCompletionContext {
  configFields: readonly ConfigField[];
  agents?: readonly { slug: string; name: string }[];
  /**
   * `slug` completes REPO; `default_branch` adds to what BRANCH offers.
   */
  repositories?: readonly { slug: string; name: string; default_branch?: string }[];
  envBundles?: readonly { name: string; description?: string }[];
}

const keyword = (label: string, detail: string): Completion => ({ label, detail, type: 'keyword' });
const constant = (label: string, detail?: string): Completion => ({ label, detail, type: 'constant' });

export const DECLARATION_COMPLETIONS: readonly Completion[] = [
  keyword('AGENT', 'Agent identifier'),
  keyword('CONFIG', 'Configuration key = value'),
  keyword('ENV', 'Environment variable'),
  keyword('MODE', 'Interaction mode (pty/acp)'),
  keyword('USE_ENV_BUNDLE', 'EnvBundle name'),
  keyword('REPO', 'Repository slug'),
  keyword('BRANCH', 'Git branch name'),
  keyword('GIT_CREDENTIAL', 'Git credential type'),
  keyword('PROMPT', 'Initial prompt content'),
  keyword('PROMPT_POSITION', 'Prompt position (prepend/append/none)'),
  keyword('MCP', 'MCP server config'),
  keyword('SKILLS', 'Skill module list'),
  keyword('SETUP', 'Setup command block'),
  keyword('REMOVE', 'Remove declaration or build artifact'),
  keyword('EXECUTABLE', 'Agent executable path'),
];

export const BUILD_COMPLETIONS: readonly Completion[] = [
  keyword('arg', 'Build argument'),
  keyword('file', 'Create file'),
  keyword('mkdir', 'Create directory'),
  keyword('if', 'Conditional'),
  keyword('for', 'Loop'),
];

export const MODE_VALUES: readonly Completion[] = [
  constant('pty', 'Terminal mode'),
  constant('acp', 'Conversational mode'),
];

export const GIT_CREDENTIAL_VALUES: readonly Completion[] = [
  constant('http', 'HTTP credentials'),
  constant('ssh', 'SSH key'),
  constant('token', 'Personal access token'),
];

export const PROMPT_POSITION_VALUES: readonly Completion[] = [
  constant('prepend', 'Prepend to launch args'),
  constant('append', 'Append to launch args'),
  constant('none', 'Do not inject prompt'),
];

/**
 * Evaluated while the module loads. `quoted` is hoisted, but it calls `constant`, which therefore
 * has to be defined above this point.
 */
const MODEL_VALUES = [
  quoted('sonnet', 'Claude Sonnet'),
  quoted('opus', 'Claude Opus'),
  quoted('haiku', 'Claude Haiku'),
];

/**
 * The order counts: line starts are offered with the editor's filter off, so they appear as listed
 * here, declarations first.
 */
const LINE_STARTS = [...DECLARATION_COMPLETIONS, ...BUILD_COMPLETIONS];
const USUAL_BRANCHES = ['main', 'master', 'develop'];

/** A value between double quotes. Those that the user, or the editor, has typed already are taken over. */
function quoted(value: string, detail: string): Completion {
  // The quotes are part of the label, so a typed opening quote matches it and is replaced along
  // with the rest.
  return { ...constant(`"${value}"`, detail), apply: insertQuoted };
}

function insertQuoted(view: EditorView, completion: Completion, from: number, to: number): void {
  const { doc } = view.state;
  // With the cursor before the closing quote of `REPO "w"`, `from` is 5 and `to` is 7. Both quotes
  // are there, so the change reaches to 8 and yields `REPO "web"` instead of a doubled quote at
  // the end.
  const closesAfter = doc.sliceString(from, from + 1) === '"' && doc.sliceString(to, to + 1) === '"';
  // A custom `apply` replaces the library's own insertion, so it has to place the cursor and add
  // the `pickedCompletion` annotation itself. The cursor lands behind the closing quote.
  view.dispatch({
    changes: { from, to: closesAfter ? to + 1 : to, insert: completion.label },
    selection: { anchor: from + completion.label.length },
    annotations: pickedCompletion.of(completion),
    userEvent: 'input.complete',
  });
}

export function buildFieldCompletions(fields: readonly ConfigField[]): Completion[] {
  // Accepting `model` writes `model = `, which leaves the cursor where `buildValueCompletions`
  // takes over.
  return fields.map(({ name, type, required }) => ({
    label: name,
    type: 'property',
    detail: required ? `${type} (required)` : type,
    apply: `${name} = `,
  }));
}

export function buildValueCompletions(field: ConfigField): Completion[] {
  // Listed options win over the type. An empty list counts as none and falls through to the type;
  // a plain "string" field then gets no suggestions.
  if (field.options?.length) return field.options.map(({ value }) => quoted(value, field.name));
  if (field.type === 'boolean') return [constant('true'), constant('false')];
  return field.type === 'model_list' ? MODEL_VALUES : [];
}

export function buildAgentCompletions(agents: AgentfileCompletionContext['agents'] = []): Completion[] {
  return agents.map(({ slug, name }) => constant(slug, name));
}

export function buildRepoCompletions(
  repositories: AgentfileCompletionContext['repositories'] = [],
): Completion[] {
  return repositories.map(({ slug, name }) => quoted(slug, name));
}

export function buildBranchCompletions(
  repositories: AgentfileCompletionContext['repositories'] = [],
): Completion[] {
  // The set keeps first occurrences in order: with default branches "main" and "trunk", "main" is
  // not repeated and "trunk" follows "develop". A missing or empty default branch becomes `[]`,
  // which `flatMap` drops.
  const branches = new Set([
    ...USUAL_BRANCHES,
    ...repositories.flatMap((repository) => repository.default_branch || []),
  ]);
  return [...branches].map((branch) => quoted(branch, 'branch'));
}

export function buildEnvBundleCompletions(
  bundles: AgentfileCompletionContext['envBundles'] = [],
): Completion[] {
  return bundles.map(({ name, description }) => quoted(name, description || 'env bundle'));
}

/**
 * Maps a keyword to its possible values. An empty result makes `agentfileCompletion` go on to its
 * last case instead of showing an empty list.
 */
export function keywordValueOptions(
  keyword: string,
  context: AgentfileCompletionContext,
): readonly Completion[] {
  switch (keyword) {
    case 'MODE':
      return MODE_VALUES;
    case 'AGENT':
      return buildAgentCompletions(context.agents);
    case 'REPO':
      return buildRepoCompletions(context.repositories);
    case 'BRANCH':
      return buildBranchCompletions(context.repositories);
    case 'USE_ENV_BUNDLE':
      return buildEnvBundleCompletions(context.envBundles);
    case 'GIT_CREDENTIAL':
      return GIT_CREDENTIAL_VALUES;
    case 'PROMPT_POSITION':
      return PROMPT_POSITION_VALUES;
    // MCP and EXECUTABLE are recognised by `matchKeywordValue` but have no values to offer, so
    // they end up here.
    default:
      return [];
  }
}

/** The field whose value the text leads up to. */
export function findConfigFieldOnLine(text: string): string | undefined {
  // The pattern is not tied to the end of the text, so the name is still found once part of the
  // value is typed: `CONFIG model = "b` gives "model".
  return /^\s*CONFIG\s+(\w+)\s*=\s*/.exec(text)?.[1];
}

/** The keyword that the text begins with and as much of its value as is typed. */
export function matchKeywordValue(text: string): { keyword: string; partial: string } | undefined {
  // The value may open with a quote but hold no second one: `REPO "w` gives the partial `"w`,
  // while the finished `REPO "web"` matches nothing. After `REPO ` the partial is empty, which is
  // why the result is tested against undefined and not for truth.
  const [, keyword, partial] =
    /^\s*(AGENT|REPO|BRANCH|USE_ENV_BUNDLE|GIT_CREDENTIAL|MODE|MCP|EXECUTABLE|PROMPT_POSITION)\s+("?[^"]*)$/.exec(
      text,
    ) ?? [];
  return keyword !== undefined && partial !== undefined ? { keyword, partial } : undefined;
}

/** The editor allows no more; it outweighs how long the entries are. */
const MOST_BOOST = 99;

/** "bo" stands for "labs/booking" rather than "harbor/web": options with a word that begins so come first. */
function begunFirst(options: readonly Completion[], partial: string): readonly Completion[] {
  // Labels are split at their quotes and other separators, so the typed quote has to go before the
  // comparison.
  const typed = partial.replace('"', '').toLowerCase();
  if (!typed) return options;
  const begins = ({ label }: Completion) =>
    label.split(/[^A-Za-z0-9]/).some((word) => word.toLowerCase().startsWith(typed));
  // Options are copied, not changed, because tables such as `MODE_VALUES` are shared by later
  // calls.
  return options.map((option) => (begins(option) ? { ...option, boost: MOST_BOOST } : option));
}

/**
 * Returns a source bound to `context`. It reads just the cursor's line up to the cursor and takes
 * the first case that fits: blank line, field name after CONFIG, value of a known field, value of
 * another keyword, and last a word begun at the line's start. Null means that there is nothing to
 * offer.
 */
export function agentfileCompletion(context: AgentfileCompletionContext): CompletionSource {
  return ({ state, pos }: CompletionContext): CompletionResult | null => {
    const line = state.doc.lineAt(pos);
    const before = line.text.slice(0, pos - line.from);
    /** Entries in place of the last characters before the cursor. */
    const offer = (options: readonly Completion[], partial: string, inThisOrder = false) => ({
      from: pos - partial.length,
      options,
      ...(inThisOrder && { filter: false }),
    });

    // The empty partial puts `from` at the cursor, so the indentation stays.
    if (!before.trim()) return offer(LINE_STARTS, '', true);

    // Matches `CONFIG ` and `CONFIG mo`, but no longer `CONFIG model =`. Directly after the space
    // the name is an empty string, hence the test against undefined.
    const fieldName = /^\s*CONFIG\s+(\w*)$/.exec(before)?.[1];
    if (fieldName !== undefined) return offer(buildFieldCompletions(context.configFields), fieldName);

    const fieldOnLine = findConfigFieldOnLine(before);
    const field = context.configFields.find(({ name }) => name === fieldOnLine);
    // Cuts everything through the first `=` and the blanks after it: `CONFIG model = "b` leaves
    // `"b`, so the opening quote is replaced too. A known field without values returns an empty
    // list, and the later cases are not tried.
    if (field) return offer(buildValueCompletions(field), before.replace(/^[^=]*=\s*/, ''));

    const value = matchKeywordValue(before);
    const options = value ? keywordValueOptions(value.keyword, context) : [];
    if (value && options.length > 0) return offer(begunFirst(options, value.partial), value.partial);

    const word = /^\s*([A-Za-z_]\w*)$/.exec(before)?.[1];
    if (word === undefined) return null;
    // The prefix test is done here, ignoring case, because `offer` turns the editor's filter off
    // to keep the order: "m" gives MODE, MCP and mkdir.
    const begun = LINE_STARTS.filter(({ label }) => label.toLowerCase().startsWith(word.toLowerCase()));
    return begun.length > 0 ? offer(begun, word, true) : null;
  };
}
