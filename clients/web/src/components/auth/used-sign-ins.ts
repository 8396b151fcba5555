// Remembers which sign-ins from the browser have been taken over. A browser that restores its tabs opens their links again,
// days later, and the old session must not replace a newer one.
const KEY = 'corvantile-used-sign-ins';
const KEPT = 50;

/** Tokens themselves are never stored outside of the core. */
async function markOf(token: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(token));
  return new Uint8Array(digest).toHex().slice(0, 16);
}

const marks = () => localStorage.getItem(KEY)?.split(' ') ?? [];

export async function wasUsed(token: string): Promise<boolean> {
  return marks().includes(await markOf(token));
}

export async function rememberUse(token: string): Promise<void> {
  const mark = await markOf(token);
  const others = marks().filter((other) => other !== mark);
  localStorage.setItem(KEY, [mark, ...others].slice(0, KEPT).join(' '));
}
