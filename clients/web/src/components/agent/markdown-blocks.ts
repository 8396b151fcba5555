// Cuts Markdown into blocks that can be drawn independently. While a long answer is being written, only its last block is
// drawn again.

/** Characters. Shorter parts cost more than they save. */
const SHORTEST = 2000;
/** A link or footnote that is explained elsewhere in the text needs the whole of it. */
const REFERENCE = /^ {0,3}\[[^[\]]+\]:/m;
const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/;
/** An indented line or a further item belongs to the list above it. */
const CONTINUES = /^(?:\s|[-*+]\s|\d+[.)]\s)/;

export function markdownBlocks(text: string): string[] {
  if (REFERENCE.test(text)) return [text];
  const blocks: string[] = [];
  let fence: string | undefined;
  let blockStart = 0;
  let lineStart = 0;
  let isAfterBlank = false;
  while (lineStart < text.length) {
    const next = text.indexOf('\n', lineStart) + 1 || text.length;
    const line = text.slice(lineStart, next).trimEnd();
    const isLongEnough = lineStart - blockStart >= SHORTEST;
    if (isLongEnough && fence === undefined && isAfterBlank && line && !CONTINUES.test(line)) {
      blocks.push(text.slice(blockStart, lineStart));
      blockStart = lineStart;
    }
    const [, marks, rest] = FENCE.exec(line) ?? [];
    if (marks && fence === undefined) fence = marks;
    else if (marks && fence && marks.startsWith(fence) && !rest) fence = undefined;
    isAfterBlank = !line;
    lineStart = next;
  }
  blocks.push(text.slice(blockStart));
  return blocks;
}
