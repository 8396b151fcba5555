/*
 * Runs the agentfile tokenizer, linter and completion source as plain functions, with no mounted
 * editor. Each table row pairs a text with a compact form of the result: "class:text" for tokens,
 * "severity from-to message" for diagnostics, labels plus replaced text for completions. The
 * completion cases share one fixed set of fields and repositories, so their expected labels depend
 * on it as well as on the keyword tables.
 */
import { CompletionContext, type CompletionResult } from '@codemirror/autocomplete';
import { StringStream } from '@codemirror/language';
import { EditorState } from '@codemirror/state';
import { expect, test } from 'vitest';
import { type AgentfileCompletionContext, agentfileCompletion } from './completion.ts';
import { checkAgentfile } from './linter.ts';
import { agentfileTokenizer } from './tokenizer.ts';

/** The tokens that have a class, as "class:text". */
function tokensOf(text: string): string[] {
  // The tokenizer changes this one object in place across the lines; that is how a heredoc opened
  // on one line still colours the next.
  const state = agentfileTokenizer.startState!(2);
  return text.split('\n').flatMap((line) => {
    const found: string[] = [];
    const stream = new StringStream(line, 2, 2);
    while (!stream.eol()) {
      // `current()` returns the text from `start` to `pos`, so `start` must catch up before the
      // next token is read.
      stream.start = stream.pos;
      const kind = agentfileTokenizer.token(stream, state);
      if (kind) found.push(`${kind}:${stream.current()}`);
    }
    return found;
  });
}

test.each([
  [
    'CONFIG a_1 = true # why',
    ['keyword:CONFIG', 'variableName:a_1', 'operator:=', 'bool:true', 'comment:# why'],
  ],
  [
    'if x != -1.5 { TRUE',
    ['keyword:if', 'variableName:x', 'operator:!=', 'number:-1.5', 'punctuation:{', 'variableName:TRUE'],
  ],
  ['PROMPT "a \\" b" "open\nMODE', ['keyword:PROMPT', 'string:"a \\" b"', 'string:"open', 'keyword:MODE']],
  // The closing marker stands in the first column.
  [
    'SETUP <<END now\n MODE\n END\nEND  \nMODE',
    [
      'keyword:SETUP',
      'string:<<END',
      'string: now',
      'string: MODE',
      'string: END',
      'string:END  ',
      'keyword:MODE',
    ],
  ],
])('colours %j', (text, tokens) => {
  expect(tokensOf(text)).toEqual(tokens);
});

// Positions are offsets into the whole text: "MODE acp" and its line break take 9 characters, so
// FOO on the second line spans 9-12.
test.each([
  ['AGENT', ['error 0-5 AGENT requires a value']],
  ['MODE PTY', ['error 5-8 Invalid MODE value "PTY". Use: pty, acp']],
  ['  MODE MODE', ['error 7-11 Invalid MODE value "MODE". Use: pty, acp']],
  ['MODE acp\nFOO 1\n  FOO 1', ['warning 9-12 Unknown declaration: FOO']],
  ['CONFIG model', ['warning 0-12 CONFIG syntax: CONFIG name = value']],
  ['CONFIG turns NUMBER 3\nCONFIG turns = 3', []],
  [']', ['error 0-1 Unexpected token: ]']],
  ['}\n{ a\n"text"', []],
  ['PROMPT "a \\"b\\" \\\\"', []],
  ['PROMPT "a', ['error 0-9 Unclosed string literal']],
  ['SETUP <<END\n]\n# x', ['error 14-17 Unclosed heredoc: missing END']],
  ['SETUP <<END\n]\n  END\n]', ['error 20-21 Unexpected token: ]']],
])('finds in %j', (text, messages) => {
  const found = checkAgentfile(text);
  expect(found.map(({ severity, from, to, message }) => `${severity} ${from}-${to} ${message}`)).toEqual(
    messages,
  );
});

const known: AgentfileCompletionContext = {
  configFields: [
    { name: 'model', type: 'select', options: [{ value: 'big' }], required: true },
    { name: 'fast', type: 'boolean' },
    { name: 'note', type: 'string' },
  ],
  repositories: [
    { slug: 'web', name: 'Web', default_branch: 'main' },
    { slug: 'api', name: 'API', default_branch: 'trunk' },
  ],
};

/**
 * Asks with the cursor at the end of the text; `false` means that the user did not request
 * completion explicitly. `replaced` is what an accepted option would overwrite.
 */
function offered(text: string): { labels: string[]; replaced: string } | null {
  const state = EditorState.create({ doc: text });
  const context = new CompletionContext(state, text.length, false);
  const result = agentfileCompletion(known)(context) as CompletionResult | null;
  return result && { labels: result.options.map(({ label }) => label), replaced: text.slice(result.from) };
}

// These are the labels before the editor filters them, so "CONFIG f" lists three fields although
// just one begins with "f".
test.each([
  ['re', ['REPO', 'REMOVE'], 're'],
  ['MODE pty\n  m', ['MODE', 'MCP', 'mkdir'], 'm'],
  ['CONFIG f', ['model', 'fast', 'note'], 'f'],
  ['CONFIG model = "b', ['"big"'], '"b'],
  ['CONFIG fast = ', ['true', 'false'], ''],
  ['CONFIG note = ', [], ''],
  ['BRANCH ', ['"main"', '"master"', '"develop"', '"trunk"'], ''],
  ['REPO "w', ['"web"', '"api"'], '"w'],
])('after %j offers %j', (text, labels, replaced) => {
  expect(offered(text)).toEqual({ labels, replaced });
});

test('offers every line start on an empty line and nothing where nothing is known', () => {
  // 15 declarations and 5 build keywords.
  expect(offered('  ')?.labels).toHaveLength(20);
  // `known` has no agents, and an empty option list ends in null.
  expect(offered('AGENT ')).toBeNull();
  expect(offered('PROMPT "re')).toBeNull();
});
