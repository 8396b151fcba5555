// The levers of the local service: failures on request, broken connections, ended sessions, and the mails it would
// have sent. The README lists them. They take JSON only, which no page of another origin may send here.
import type { Backend, Service } from '../backend.ts';
import { parseFailureRule } from '../frame/failures.ts';
import { notFound } from '../frame/problem.ts';
import { controlJson, escapeHtml, htmlPage } from '../frame/web-route.ts';
import { organizations } from '../records/accounts.ts';
import { runners } from '../records/runners.ts';
import { setRunnerPresence } from '../runners/machines.ts';

export const controlService: Service = {
  web: (backend) => [
    { method: 'GET', path: '/', answer: () => mailPage(backend) },
    { method: 'GET', path: '/mails', answer: () => mailPage(backend) },
    {
      method: 'GET',
      path: '/_control/mails',
      answer: () =>
        Response.json(backend.mails.newestFirst().map((mail) => ({ ...mail, id: Number(mail.id) }))),
    },
    { method: 'GET', path: '/_control/failures', answer: () => Response.json(backend.failures.rules) },
    {
      method: 'POST',
      path: '/_control/failures',
      answer: async (request) => {
        backend.failures.add(parseFailureRule(await controlJson(request)));
        return Response.json(backend.failures.rules);
      },
    },
    {
      method: 'DELETE',
      path: '/_control/failures',
      answer: () => {
        backend.failures.clear();
        return Response.json([]);
      },
    },
    {
      method: 'POST',
      path: '/_control/cut-connections',
      answer: async (request) => {
        const { kind, podKey } = await controlJson(request);
        if (kind !== 'relay') backend.events.cutAll();
        if (kind !== 'events') backend.relay.cut(typeof podKey === 'string' ? podKey : undefined);
        return Response.json({});
      },
    },
    {
      method: 'POST',
      path: '/_control/expire-access-tokens',
      answer: async (request) => {
        await controlJson(request);
        backend.sessions.expireAccessTokens();
        return Response.json({});
      },
    },
    {
      method: 'POST',
      path: '/_control/runners/:nodeId',
      answer: async (request) => {
        const { status } = await controlJson(request);
        const { nodeId } = request.params;
        const runner = runners(backend.store).find((candidate) => candidate.nodeId === nodeId);
        if (!runner) throw notFound(`Runner "${nodeId}"`);
        setRunnerPresence(backend, runner, status === 'offline' ? 'offline' : 'online');
        return Response.json({});
      },
    },
    {
      method: 'POST',
      path: '/_control/events',
      answer: async (request) => {
        const { org, type, data, times = 1 } = await controlJson(request);
        const target = organizations(backend.store).find(({ slug }) => slug === org);
        if (!target) throw notFound(`Organization "${org}"`);
        for (let sent = 0; sent < Number(times); sent++)
          backend.events.publishJson(target.id, String(type), data);
        return Response.json({});
      },
    },
  ],
};

function mailPage({ address, mails }: Backend): Response {
  const articles = mails.newestFirst().map(
    ({ to, subject, text, route, sentAt }) => `<article><strong>${escapeHtml(subject)}</strong>
      <br><small>to ${escapeHtml(to)}, ${escapeHtml(sentAt.slice(0, 16).replace('T', ' '))}</small>
      <p>${escapeHtml(text)}</p><a class="button" href="${escapeHtml(address + route)}">Open</a>
      <p><small>In the application: <code>#${escapeHtml(route)}</code></small></p></article>`,
  );
  return htmlPage(
    'Mails of the local service',
    articles.join('') ||
      '<p>No mail yet. Register, reset a password or invite somebody, and the mail is here.</p>',
  );
}
