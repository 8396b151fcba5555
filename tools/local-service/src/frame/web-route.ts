// Plain HTTP beside the Connect methods: pages for the browser, uploads and downloads.
import { readJsonObject } from './json-object.ts';
import { invalid } from './problem.ts';

export interface WebRequest {
  url: URL;
  /** The `:named` pieces of the path. */
  params: Record<string, string>;
  headers: Headers;
  body(): Promise<Buffer>;
}

export interface WebRoute {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'OPTIONS';
  /** A path such as "/files/:id". */
  path: string;
  answer(request: WebRequest): Response | Promise<Response>;
}

export function isJson(headers: Headers): boolean {
  return headers.get('content-type')?.startsWith('application/json') ?? false;
}

/** The JSON object in the request's body, an empty one for an empty body. */
export async function jsonBody({ body }: WebRequest): Promise<Record<string, unknown>> {
  const value = readJsonObject((await body()).toString());
  if (!value) throw invalid('The request is no JSON object');
  return value;
}

/** The body of a request to a lever under "/_control": JSON alone, which no page of another origin may send here. */
export async function controlJson(request: WebRequest): Promise<Record<string, unknown>> {
  if (!isJson(request.headers)) throw invalid('Send JSON, with its content type');
  return jsonBody(request);
}

export function htmlPage(title: string, body: string, status = 200): Response {
  const document = `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title><style>${STYLE}</style><main><h1>${escapeHtml(title)}</h1>${body}</main></html>`;
  return new Response(document, {
    status,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      // Against clickjacking: no other page may show this one in a frame.
      'content-security-policy': "frame-ancestors 'none'",
    },
  });
}

/** A page whose one button sends its fields back to its own address. */
export function formPage(title: string, content: string, button: string): Response {
  return htmlPage(
    title,
    `<form method="post">${content}<p><button class="button">${button}</button></p></form>`,
  );
}

export async function formOf(request: WebRequest): Promise<URLSearchParams> {
  return new URLSearchParams((await request.body()).toString());
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

const STYLE = `
:root { color-scheme: light dark; font: 14px/1.5 system-ui, sans-serif }
body { margin: 0 } main { max-width: 680px; margin: 48px auto; padding: 0 24px }
h1 { font-size: 18px } a { color: light-dark(#1d5fd1, #7fb0ff) }
article { border-top: 1px solid #8884; padding: 16px 0 } article p { margin: 8px 0; white-space: pre-line }
small { opacity: .7 }
button, .button { display: inline-block; padding: 6px 14px; border-radius: 6px; border: 1px solid #8886; font: inherit;
  cursor: pointer; background: none; color: inherit; text-decoration: none }
.button { border-color: #1d5fd1; background: #1d5fd1; color: #fff }
input { font: inherit; padding: 6px 8px; width: 280px } label { display: block; margin: 12px 0 }
`;
