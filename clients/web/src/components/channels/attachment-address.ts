// What the address of an attached file tells about it.

const IMAGE_EXTS = new Set(['jpg', 'jpeg', 'png', 'gif', 'webp', 'svg', 'bmp', 'avif']);

/** Lower case, without the dot; empty when there is none. */
export function extOf(url: string): string {
  const path = url.split('?', 1)[0]!.split('#', 1)[0]!;
  const dot = path.lastIndexOf('.');
  return dot < 0 ? '' : path.slice(dot + 1).toLowerCase();
}

export const isImageAddress = (url: string) => IMAGE_EXTS.has(extOf(url));

/** The last part of its path, as it stands there; the whole address when it has none. */
export function fileNameOf(url: string): string {
  return URL.parse(url, 'https://files.invalid')?.pathname.split('/').findLast(Boolean) ?? url;
}
