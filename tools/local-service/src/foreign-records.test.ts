// Every method that takes an id or a key, asked for records of an organisation that the caller doesn't belong to.
import { ScalarType } from '@bufbuild/protobuf';
import { createConnectRouter } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { blockSpaceOf } from './blocks/block-space.ts';
import { startLocalService } from './local-service.ts';
import { autopilots } from './records/autopilots.ts';
import { loops } from './records/loops.ts';
import { pods } from './records/pods.ts';
import { tickets } from './records/tickets.ts';
import { SERVICES } from './service-table.ts';
import { TestClient } from './testing/test-client.ts';

/** With these, requests get past the checks of their other fields. */
const USUAL = { name: 'Mine', agentSlug: 'claude-code', scope: 'org', resourceType: 'pod' };

test('a record of another organisation is answered like one that does not exist', async () => {
  const service = await startLocalService();
  const { store } = service.backend;
  const { token } = await TestClient.signIn(service, 'lena@harbor.example');
  const { podKey } = pods(store).get(1n)!;
  const workspace = blockSpaceOf(store).workspaces.all()[0]!;
  // Maps the name of a request field to the key of a record that exists. A method is tested with a
  // key if one of its fields has a name from this table.
  const keys: Record<string, string | undefined> = {
    podKey,
    sourcePodKey: podKey,
    targetPodKey: pods(store).get(2n)!.podKey,
    resourceId: podKey,
    ticketSlug: tickets(store).get(1n)!.slug,
    loopSlug: loops(store).get(1n)!.slug,
    key: autopilots(store).get(1n)!.autopilotControllerKey,
    workspaceId: workspace.id,
    rootId: workspace.rootBlockId,
  };
  // This router serves no requests. It is filled only to list the methods with their input fields
  // and paths, so a method added to `SERVICES` is tested without a change here.
  const router = createConnectRouter();
  for (const { routes } of SERVICES) routes?.(router, service.backend);

  const answers: Record<'foreign' | 'missing', Record<string, string>> = { foreign: {}, missing: {} };
  for (const { method, requestPath } of router.handlers) {
    // `id` and `ticketId` match, while a number such as `page` doesn't.
    const ids = method.input.fields
      .filter(({ scalar, localName }) => scalar === ScalarType.INT64 && /^id$|Id$/.test(localName))
      .map(({ localName }) => localName)
      // Users belong to no organisation.
      .filter((name) => name !== 'userId');
    const named = method.input.fields.map(({ localName }) => localName).filter((name) => keys[name]);
    // The first registries are there for all.
    if (ids.length + named.length === 0 || requestPath.includes('SkillRegistryService')) continue;
    // Ids travel as strings, the JSON form of 64-bit integers in Protobuf. The tested fields are
    // spread last, so they win over the usual values.
    const answerTo = async (id: string, keyOf: (name: string) => string | undefined) => {
      const fields = [...ids.map((name) => [name, id]), ...named.map((name) => [name, keyOf(name)])];
      const response = await fetch(service.address + requestPath, {
        method: 'POST',
        headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
        body: JSON.stringify({ ...USUAL, orgSlug: 'paper-boats', ...Object.fromEntries(fields) }),
      });
      const text = await response.text();
      // An error is reduced to its code, because messages may repeat the id. A reply without a
      // code is compared in full.
      return JSON.parse(text).code ?? text;
    };
    // The first record of every kind belongs to Harbor Labs.
    answers.foreign[requestPath] = await answerTo('1', (name) => keys[name]);
    // The same request again, with an id and a key that are expected to match nothing.
    answers.missing[requestPath] = await answerTo('999999', () => 'none');
  }
  // Stopped before the comparison, so a failing test doesn't leave the service running.
  await service.stop();
  // Comparing both tables at once shows every differing path in one run.
  expect(answers.foreign).toEqual(answers.missing);
});
