// Converts Markdown of agents and other programs to blocks. The editor's own parser drops what it takes for an HTML tag, and
// pictures beside a text. Since the first key that a user types saves the blocks, both would be lost for good.

import type { BlockNoteEditor, PartialBlock } from '@blocknote/core';

/** Stand for "<" and for the "!" of a picture while the text is parsed. No text has these characters. */
const LESS_THAN = '\uFDD0';
const PICTURE = '\uFDD1';

/** `<br>` stays a line break, since tables have no other, and `[text](<address>)` a link. */
const TAG = /(?<!\]\()<(?!br\s*\/?>)/gi;

// Limited in length, or a text of brackets that are never closed would take minutes.
const [TEXT, ADDRESS, TITLE] = ['[^\\]\\n]{0,500}', '[^)\\s]{0,2000}', '(?:\\s[^)\\n]{0,500})?'];
const codeBlock = '^ *(`{3,}|~{3,})[^]*?(?:^ *\\1|(?![^]))';
const lineOfPictures = `^[ \\t]*(?:!\\[${TEXT}\\]\\(${ADDRESS}${TITLE}\\)[ \\t]*)+$`;
const picture = `!\\[(${TEXT})\\]\\((${ADDRESS})${TITLE}\\)`;
const PICTURES = new RegExp(`${codeBlock}|(${lineOfPictures})|\\[${picture}\\](?=\\()|${picture}`, 'gm');

/** Pictures in a line of their own become a paragraph, any other a link. One that is a link already becomes its text. */
function movePicture(found: string, ...parts: (string | undefined)[]): string {
  const [fence, line, linkedText, linkedAddress, text, address] = parts;
  if (fence) return found;
  if (line) return `\n${line}\n`;
  if (linkedAddress !== undefined) return `[${linkedText || linkedAddress}]`;
  return `${PICTURE}[${text || address}](${address})`;
}

export function readMarkdown(
  editor: Pick<BlockNoteEditor, 'tryParseMarkdownToBlocks'>,
  text: string,
): PartialBlock[] {
  const prepared = text.replace(/\r\n?/g, '\n').replace(PICTURES, movePicture).replace(TAG, LESS_THAN);
  const blocks = JSON.stringify(editor.tryParseMarkdownToBlocks(prepared));
  // In code it was no picture, and there the bracket follows.
  const restored = blocks.replaceAll(LESS_THAN, '<').replaceAll(`${PICTURE}[`, '![').replaceAll(PICTURE, '');
  return JSON.parse(restored);
}
