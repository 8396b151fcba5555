// Secrets as people paste them: with blanks around them, with characters that nobody sees, with another system's line ends,
// or without their line ends.

/** Chats and web pages put characters without a width into long words, or around them. */
const UNSEEN = /\p{Cf}/gu;

export function cleanSecret(pasted: string): string {
  return pasted.replace(UNSEEN, '').trim();
}

/** What stands around a token is never part of it; undefined when something is left in the middle. */
export function cleanToken(pasted: string): string | undefined {
  const token = cleanSecret(pasted);
  return /\s/.test(token) ? undefined : token;
}

const PRIVATE_KEY = /^(-----BEGIN ([A-Z ]*)PRIVATE KEY-----)\s+([\s\S]+?)\s+(-----END \2PRIVATE KEY-----)$/;
const KEY_TEXT = /^[A-Za-z\d+/=\s]+$/;
const LINE_LENGTH = /.{1,70}/g;

/** The key with the line ends that it needs; undefined when this is no whole private key. */
export function cleanPrivateKey(pasted: string): string | undefined {
  const [, begin, , body = '', end] = PRIVATE_KEY.exec(cleanSecret(pasted)) ?? [];
  if (!begin || !end) return undefined;
  // An encrypted key of the older kind begins with lines of its own, which hold more than the key's text.
  const lines = KEY_TEXT.test(body)
    ? body.replace(/\s+/g, '').match(LINE_LENGTH)
    : body.split(/\r\n?|\n/).map((line) => line.trim());
  return `${[begin, ...(lines ?? []), end].join('\n')}\n`;
}
