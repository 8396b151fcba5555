// Cuts agentfile text into coloured tokens, for the editor.

import { StreamLanguage, type StreamParser, type StringStream } from '@codemirror/language';
import { BOOLEANS, BUILD_KEYWORDS, DECL_KEYWORDS } from './keywords.ts';

/**
 * Carried from line to line. Both fields are primitives, so the library's default shallow copy of
 * the state is enough.
 */
export interface AgentfileTokenizerState {
  inHeredoc: boolean;
  /** The text whose line ends the heredoc. */
  heredocMarker: string;
}

function readToken(stream: StringStream, state: AgentfileTokenizerState): string | null {
  if (state.inHeredoc) {
    // The marker must start in the first column but may have blanks after it: `END  ` closes, `
    // END` does not. The closing line is still coloured as a string.
    if (stream.sol() && stream.string.trimEnd() === state.heredocMarker) {
      state.inHeredoc = false;
      state.heredocMarker = '';
    }
    stream.skipToEnd();
    return 'string';
  }
  if (stream.eatSpace()) return null;
  if (stream.eat('#')) {
    stream.skipToEnd();
    return 'comment';
  }
  const heredoc = stream.match(/^<<([A-Z_]+)/);
  if (heredoc && heredoc !== true) {
    // Set at once, so the rest of the opening line also becomes a string.
    state.inHeredoc = true;
    state.heredocMarker = heredoc[1] ?? '';
    return 'string';
  }
  // Without a closing quote, the string ends with its line.
  if (stream.match(/^"(?:[^"\\]|\\.)*(?:"|\\?$)/)) return 'string';
  if (stream.match(/^-?\d+(?:\.\d+)?/)) return 'number';
  if (stream.match(/^(?:==|!=|=|\+)/)) return 'operator';
  if (stream.match(/^[(){}[\]:,.]/)) return 'punctuation';
  const word = stream.match(/^[A-Za-z_]\w*/);
  if (word && word !== true) return classOfWord(word[0]);
  // Unknown characters are consumed without a class; a call that did not advance would make the
  // library throw.
  stream.next();
  return null;
}

function classOfWord(word: string): string {
  if (DECL_KEYWORDS.has(word) || BUILD_KEYWORDS.has(word)) return 'keyword';
  return BOOLEANS.has(word) ? 'bool' : 'variableName';
}

export const agentfileTokenizer: StreamParser<AgentfileTokenizerState> = {
  name: 'agentfile',
  startState: () => ({ inHeredoc: false, heredocMarker: '' }),
  token: readToken,
  languageData: { commentTokens: { line: '#' } },
};

export const agentfileLanguage = StreamLanguage.define(agentfileTokenizer);
