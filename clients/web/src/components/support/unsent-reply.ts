// What stays in the reply's field once a reply is there.

/** What was typed since `sent` left: added to it, or in place of it. */
export function typedSince(sent: string, now: string): string {
  return now.startsWith(sent) ? now.slice(sent.length).trimStart() : now;
}
