// The runner program of this service: its download, how it registers a machine, and how it keeps one online.
import { userByPassword } from '../accounts/signed-in.ts';
import type { Backend, Service } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { hashOf, newSecret } from '../frame/sessions.ts';
import type { Store } from '../frame/store.ts';
import { escapeHtml, formOf, formPage, htmlPage, jsonBody, type WebRequest } from '../frame/web-route.ts';
import { organizations } from '../records/accounts.ts';
import {
  runnerLogin,
  runnerLogins,
  runnerPrograms,
  withRunnerToken,
} from '../records/runner-registrations.ts';
import { runners } from '../records/runners.ts';
import { authorizeRunner, joinRunner, setRunnerPresence } from '../runners/machines.ts';
import { installScript, releaseArchive } from '../runners/runner-program.ts';

/** A program reports every five seconds. */
const SILENCE_LIMIT_MS = 16_000;
/**
 * A silent machine is noticed at the first look after the limit. With its last report at 0 s and
 * looks at 14 s and 18 s, it is still online at 14 s and goes offline at 18 s.
 */
const LOOK_EVERY_MS = 4000;

/**
 * A machine gets in by one of two ways: with a token at the register route, or by a login key that
 * a user authorises while the program asks for the result. Both end in configuration(), which
 * issues the key that the presence route expects with each report.
 */
export const runnerProgramService: Service = {
  web: (backend) => {
    const { store, address } = backend;
    return [
      { method: 'GET', path: '/install.sh', answer: () => script(installScript('sh', address)) },
      { method: 'GET', path: '/install.ps1', answer: () => script(installScript('ps1', address)) },
      {
        method: 'GET',
        path: '/runner/releases/download/:version/:name',
        // The archive is chosen by its name alone; the version in the path plays no part.
        answer: ({ params }) => {
          const archive = releaseArchive(params.name ?? '');
          if (!archive) throw notFound(`Archive "${params.name}"`);
          return new Response(new Uint8Array(archive), { headers: { 'content-type': 'application/gzip' } });
        },
      },
      {
        method: 'POST',
        path: '/api/v1/runners/register',
        answer: async (request) => {
          // The token is split off so that the rest can be spread into the runner's record without
          // it.
          const { token, ...machine } = await machineOf(request);
          // The token decides the organisation, the registering user and the tags. The runner
          // starts offline, because only a presence report shows that its program is running.
          const runner = withRunnerToken(store, token, (org, { createdById, labels }) =>
            joinRunner(backend, org, {
              ...machine,
              status: 'offline',
              registeredByUserId: createdById,
              tags: labels,
            }),
          );
          return configuration(backend, request, runner.id);
        },
      },
      {
        // What `corvantile-runner login` asks first: the key, and the page on which a user authorises it.
        method: 'POST',
        path: '/api/v1/runners/login',
        answer: async (request) => {
          // A login needs no token, so whatever machineOf made of that field is kept out of the
          // stored login.
          const { token: _, ...machine } = await machineOf(request);
          const login = { ...machine, authKey: newSecret(), createdAt: Date.now(), orgSlug: '' };
          runnerLogins(store).add(login);
          const { authKey } = login;
          return Response.json({ authKey, route: `/runners/authorize?key=${authKey}` });
        },
      },
      {
        method: 'POST',
        path: '/api/v1/runners/login/result',
        answer: async (request) => {
          const { authKey } = await jsonBody(request);
          // An expired login is refused before the runner is looked at. While no runner belongs to
          // the key yet, the answer is an empty 202, and the program can ask again. Each
          // successful answer goes through configuration() and so replaces the key given out
          // before.
          const { status, runnerId } = runnerLogin(store, String(authKey));
          if (status === 'expired') throw invalid('This runner was not authorized in time: sign in again');
          return runnerId === undefined
            ? new Response('', { status: 202 })
            : configuration(backend, request, runnerId);
        },
      },
      {
        method: 'GET',
        path: '/runners/authorize',
        answer: ({ url }) => authorizationPage(store, url.searchParams.get('key') ?? ''),
      },
      {
        method: 'POST',
        path: '/runners/authorize',
        answer: async (request) => {
          // The login key comes from the query of the address, the user's entries from the form.
          // The password is checked first, then the admin role in the chosen organisation, and
          // only then is the runner let in.
          const form = await formOf(request);
          const field = (name: string) => form.get(name) ?? '';
          const user = await userByPassword(store, field('email'), field('password'));
          const member = backend.access.memberOf(user, field('org'), 'admin');
          authorizeRunner(backend, member, request.url.searchParams.get('key') ?? '');
          return htmlPage(
            'The runner has joined',
            `<p>It is a runner of ${escapeHtml(member.org.name)}.</p>`,
          );
        },
      },
      {
        method: 'POST',
        path: '/api/v1/runners/presence',
        answer: async (request) => {
          const { key, online } = await jsonBody(request);
          // Only a literal true counts as online; a missing value or the text "true" reports the
          // machine as offline.
          reportPresence(backend, String(key), online === true);
          return new Response(null, { status: 204 });
        },
      },
    ];
  },

  /** A runner that has not reported for a while is offline. */
  start(backend) {
    const { store, timers } = backend;
    // A program that went on while the service was away gets the time to report.
    for (const { id } of runnerPrograms(store).all()) {
      runnerPrograms(store).change(id, { lastSeen: Date.now() });
    }
    // Each pass plans the next one at its end, so passes do not overlap.
    const look = () => {
      for (const { runnerId, lastSeen } of runnerPrograms(store).all()) {
        const runner = runners(store).get(runnerId);
        // Runners in maintenance are left alone, since an upgrade may keep them silent, and those
        // already offline are not set again. A program whose runner was deleted is passed over.
        if (runner?.status === 'online' && lastSeen + SILENCE_LIMIT_MS < Date.now())
          setRunnerPresence(backend, runner, 'offline');
      }
      timers.after(LOOK_EVERY_MS, look);
    };
    timers.after(LOOK_EVERY_MS, look);
    return () => {};
  },
};

/** The browser's way to what the application's page of the same address does. */
function authorizationPage(store: Store, authKey: string): Response {
  const { nodeId } = runnerLogin(store, authKey);
  // Nobody is signed in on this page, so it offers all organisations; membership is checked when
  // the form is sent.
  const choices = organizations(store)
    .all()
    .map(({ slug, name }) => `<option value="${escapeHtml(slug)}">${escapeHtml(name)}</option>`);
  return formPage(
    `Let the runner ${nodeId} in`,
    `<label>Email<br><input type="email" name="email" required autofocus></label>
    <label>Password<br><input type="password" name="password" required></label>
    <label>Organization<br><select name="org">${choices.join('')}</select></label>`,
    'Authorize Runner',
  );
}

const script = (text: string) =>
  new Response(text, { headers: { 'content-type': 'text/plain; charset=utf-8' } });

/**
 * Missing text fields other than the token become empty strings. The host object is stored as JSON
 * text, or as an empty string when the program sent none.
 */
async function machineOf(request: WebRequest) {
  const { token, nodeId = '', version = '', host } = await jsonBody(request);
  return {
    token: String(token),
    nodeId: String(nodeId),
    runnerVersion: String(version),
    hostInfoJson: host ? JSON.stringify(host) : '',
  };
}

/** What the program writes down: the file that the application reads this machine's node id from. */
function configuration({ store }: Backend, { headers }: WebRequest, runnerId: bigint): Response {
  // The runner may have been deleted since it joined; a missing runner and a missing organisation
  // give the same answer.
  const runner = runners(store).get(runnerId);
  const org = runner && organizations(store).get(runner.organizationId);
  if (!org) throw notFound('Runner');
  const key = newSecret();
  // Removing the earlier entry first keeps one key per runner: once a machine is configured anew,
  // its old key no longer reports for it. Only the hash is stored, so the plain key exists in this
  // answer alone.
  runnerPrograms(store).removeWhere((program) => program.runnerId === runnerId);
  runnerPrograms(store).add({ runnerId, keyHash: hashOf(key), lastSeen: Date.now() });
  // The program is given the host under which its own request arrived.
  const server = `http://${headers.get('host')}`;
  const lines = [`server: ${server}`, `org_slug: ${org.slug}`, `node_id: ${runner.nodeId}`, `key: ${key}`];
  return script(lines.join('\n'));
}

/**
 * Finds the runner through the hash of the key, then records the report. An unknown key and a
 * deleted runner get the same answer, which sends the machine back to registering.
 */
function reportPresence(backend: Backend, key: string, isOnline: boolean): void {
  const { store } = backend;
  const keyHash = hashOf(key);
  const program = runnerPrograms(store).find((candidate) => candidate.keyHash === keyHash);
  const runner = program && runners(store).get(program.runnerId);
  if (!runner) throw problem('AUTH_REQUIRED', 'This machine is no runner here any more: register it again');
  // Every accepted report counts as a sign of life here, even one that says offline. An unchanged
  // status only renews the heartbeat; setRunnerPresence is kept for real changes. In maintenance,
  // an online report renews the heartbeat, while an offline report does set the runner offline.
  runnerPrograms(store).change(program.id, { lastSeen: Date.now() });
  const status = isOnline ? 'online' : 'offline';
  // One that installs an upgrade stays in maintenance meanwhile.
  if (runner.status === status || (isOnline && runner.status === 'maintenance'))
    runners(store).change(runner.id, { lastHeartbeat: new Date().toISOString() });
  else setRunnerPresence(backend, runner, status);
}
