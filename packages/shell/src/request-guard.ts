// Decides about every request that a window's page makes to our origin, and about every document that wants to be shown.

export interface PageRequest {
  readonly url: string;
  readonly isDocument: boolean;
  /** Made by the page itself, not by a frame in it. */
  readonly isTopFrame: boolean;
}

export type Verdict =
  | { readonly do: 'serve'; readonly path: string }
  | { readonly do: 'answer-read'; readonly channel: string }
  | { readonly do: 'give-bridge' }
  /** A request to another origin, such as a picture or a player in a frame. */
  | { readonly do: 'let-pass' }
  | { readonly do: 'refuse' }
  /** The page wanted to leave. It stays, and the address goes to the host. */
  | { readonly do: 'keep-page'; readonly outside: string };

/** Paths of one window that the page's own code doesn't know. */
export interface HiddenPaths {
  /** Begins the addresses of blocking reads. */
  readonly read: string;
  /** The bridge's script, as the present document asks for it. */
  readonly bridge: string;
}

export function judgeRequest(request: PageRequest, origin: string, hidden: HiddenPaths): Verdict {
  const { url, isDocument, isTopFrame } = request;
  const { origin: from, pathname, search } = new URL(url);
  if (from !== origin) {
    if (isDocument && isTopFrame) return { do: 'keep-page', outside: url };
    return { do: 'let-pass' };
  }
  // Our pages are never framed, and frames of other pages get no file of ours.
  if (!isTopFrame) return { do: 'refuse' };
  if (isDocument) return pathname === '/' ? { do: 'serve', path: `/${search}` } : { do: 'refuse' };
  if (pathname === hidden.bridge) return { do: 'give-bridge' };
  if (pathname.startsWith(hidden.read)) {
    return { do: 'answer-read', channel: decodeURIComponent(pathname.slice(hidden.read.length)) };
  }
  return { do: 'serve', path: pathname + search };
}
