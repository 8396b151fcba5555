// Files in messages, tickets and pages, and the storage that all uploads end in.
import { FileService } from '@corvantile/schema/file';
import type { Backend, Service } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { WebRoute } from '../frame/web-route.ts';
import { fileAddress, receiveUpload } from '../records/uploads.ts';

const LARGEST_FILE = 100 * 1024 * 1024;

/** Uploads come from the application's pages, which live at an address of their own. */
const FOR_ANY_PAGE = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, PUT',
  'access-control-allow-headers': 'content-type',
  'access-control-allow-private-network': 'true',
};

export const fileService: Service = {
  routes(router, backend) {
    const { access, store } = backend;
    router.service(FileService, {
      uploadFile({ orgSlug, filename, contentType, content }, context) {
        access.member(context, orgSlug);
        if (content.length > LARGEST_FILE) throw invalid(`"${filename}" is larger than 100 MB`);
        const key = newSecret();
        store.files.put(key, {
          name: filename,
          contentType: contentType || 'application/octet-stream',
          content,
        });
        return { url: fileAddress(backend.address, key, filename) };
      },
    });
  },

  web({ store }: Backend): WebRoute[] {
    const permission = () => new Response(null, { status: 204, headers: FOR_ANY_PAGE });
    return [
      {
        method: 'GET',
        path: '/files/:key/:name',
        answer({ params }) {
          const file = store.files.get(params.key ?? '');
          if (!file) return new Response('No such file', { status: 404 });
          return new Response(Buffer.from(file.content), {
            headers: {
              ...FOR_ANY_PAGE,
              'content-type': file.contentType,
              'content-disposition': `inline; filename*=UTF-8''${encodeURIComponent(file.name)}`,
              // Uploaded files must never run as a page of this service.
              'content-security-policy': 'sandbox',
              'x-content-type-options': 'nosniff',
            },
          });
        },
      },
      { method: 'OPTIONS', path: '/uploads/:key', answer: permission },
      {
        method: 'PUT',
        path: '/uploads/:key',
        async answer({ params, headers, body }) {
          const contentType = headers.get('content-type') ?? 'application/octet-stream';
          const status = receiveUpload(store, params.key ?? '', contentType, await body());
          return new Response(null, { status, headers: FOR_ANY_PAGE });
        },
      },
    ];
  },
};
