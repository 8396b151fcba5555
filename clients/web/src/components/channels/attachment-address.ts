// Reads the name and the type of an attachment from its URL.

const IMAGE_EXTS = new Set(['jpg', 'jpeg', 'png', 'gif', 'webp', 'svg', 'bmp', 'avif']);

/** The file extension in lower case, without the dot. Empty if there is none. */
export function extOf(url: string): string {
  const path = url.split('?', 1)[0]!.split('#', 1)[0]!;
  const dot = path.lastIndexOf('.');
  return dot < 0 ? '' : path.slice(dot + 1).toLowerCase();
}

export const isImageAddress = (url: string) => IMAGE_EXTS.has(extOf(url));

/** The last part of the path, not decoded. The whole URL if there is no path. */
export function fileNameOf(url: string): string {
  return URL.parse(url, 'https://files.invalid')?.pathname.split('/').findLast(Boolean) ?? url;
}
