// Skills, MCP servers, uploaded files, and the support conversation that takes some.
import {
  MarketService,
  RepoMcpService,
  RepoSkillService,
  SkillRegistryService,
} from '@corvantile/schema/extension';
import { FileService } from '@corvantile/schema/file';
import { RepositoryService } from '@corvantile/schema/repository';
import { SupportTicketService } from '@corvantile/schema/support_ticket';
import { UserRepositoryProviderService } from '@corvantile/schema/user_credential';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { zip } from './testing/packed.ts';
import { TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
/**
 * All tests in this file share one service and its records, so what a test installs or switches
 * off is still there for the next one.
 */
let service: LocalService;
let owner: TestClient;
let member: TestClient;
let repositoryId: bigint;
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
  // The second account is a member without admin rights, which the tests use to compare what two
  // callers may do and see.
  member = await TestClient.signIn(service, 'lena@harbor.example');
  const { items } = await owner.calls(RepositoryService).listRepositories({ orgSlug });
  repositoryId = items.find(({ name }) => name === 'crew-app')!.id;
});
afterAll(() => service.stop());

/**
 * Gives back the response whatever its status, since `fetch` rejects only when the request itself
 * fails. Tests that expect a refusal can therefore read the status.
 */
const put = (url: string, body: Uint8Array) =>
  fetch(url, { method: 'PUT', headers: { 'content-type': 'application/zip' }, body: Buffer.from(body) });

test('admins install a skill for all members, other members for themselves', async () => {
  const { items } = await owner.calls(MarketService).listMarketSkills({ orgSlug, query: 'review' });
  const skill = { orgSlug, repositoryId, marketItemId: items[0]!.id };
  const theirs = member.calls(RepoSkillService);
  // The same request is sent twice and differs only in `scope`, so the refusal can come from
  // nothing else.
  await expect(theirs.installSkillFromMarket({ ...skill, scope: 'org' })).rejects.toThrow('Only admins');
  const own = await theirs.installSkillFromMarket({ ...skill, scope: 'user' });
  // Asks for the `user` scope as the given client. The same query therefore has to give the member
  // one skill and the owner none.
  const installed = async (client: TestClient) =>
    (await client.calls(RepoSkillService).listRepoSkills({ orgSlug, repositoryId, scope: 'user' })).items.map(
      ({ id }) => id,
    );
  expect(await installed(member)).toEqual([own.id]);
  expect(await installed(owner)).toEqual([]);

  const install = { orgSlug, repositoryId, installId: own.id };
  // The pin and the switch are set in separate calls; the second names only `isEnabled`, and the
  // pinned version must survive it.
  await theirs.updateSkill({ ...install, pinnedVersion: '1.1.0' });
  expect(await theirs.updateSkill({ ...install, isEnabled: false })).toMatchObject({
    isEnabled: false,
    pinnedVersion: '1.1.0',
  });
});

test('an uploaded skill goes to its own address, once, and has to be an archive', async () => {
  const skills = owner.calls(RepoSkillService);
  // Asks for an address, sends the content there and prepares the install request without sending
  // it. `announced` is the size told to the service beforehand, and a value other than the real
  // length tests the mismatch.
  const upload = async (content: Uint8Array, announced = content.length) => {
    const filename = 'Deck Rules.zip';
    const place = await skills.presignSkillUpload({
      orgSlug,
      repositoryId,
      filename,
      size: BigInt(announced),
    });
    const { status } = await put(place.putUrl, content);
    const { storageKey } = place;
    return {
      status,
      putUrl: place.putUrl,
      request: { orgSlug, repositoryId, storageKey, filename, scope: 'org' },
    };
  };
  const archive = zip({ name: 'SKILL.md', content: '# Deck rules' });
  const { status, putUrl, request } = await upload(archive);
  // An address takes one upload: the first gives 200, and sending the same archive there again
  // gives 403.
  expect([status, (await put(putUrl, archive)).status]).toEqual([200, 403]);
  // The slug is expected in lower case with a hyphen, as "Deck Rules.zip" becomes "deck-rules".
  // The size has to be that of the bytes sent.
  expect(await skills.installSkillFromUploadedFile(request)).toMatchObject({
    slug: 'deck-rules',
    packageSize: BigInt(archive.length),
  });

  // Only 9 bytes are announced for a longer archive, so the service refuses at the time of
  // sending.
  expect((await upload(archive, 9)).status).toBe(400);
  // Here the announcement of 524,288,000 bytes is refused, before anything is sent. That is why
  // the helper itself rejects, where the previous case gave a status.
  await expect(upload(archive, 500 * 1024 * 1024)).rejects.toThrow('larger than 50 MB');
  // `as const` keeps each entry a pair, so that `content` and `reason` have their own types
  // instead of a union of both.
  for (const [content, reason] of [
    [Buffer.from('no archive'), 'not a packed archive'],
    [zip({ name: '../.bashrc' }), 'leads out of its folder'],
  ] as const) {
    // The content is examined at installation, so the upload's status is not what matters here.
    const { request: refused } = await upload(content);
    await expect(skills.installSkillFromUploadedFile(refused)).rejects.toThrow(reason);
  }
});

test('what a hosting service would refuse is refused: an old token, a repository that is not there', async () => {
  const providers = owner.calls(UserRepositoryProviderService);
  const { items } = await providers.listRepositoryProviders({});
  // Looks the provider up by its type, so the test doesn't depend on ids or on the order of the
  // list.
  const repositoriesOf = (type: string) => {
    const { id } = items.find(({ providerType }) => providerType === type)!;
    return providers.listProviderRepositories({ id, page: 1, perPage: 20 });
  };
  // Twenty is also the page size asked for, so this expects a full first page.
  expect((await repositoriesOf('github')).items).toHaveLength(20);
  await expect(repositoriesOf('gitlab')).rejects.toThrow('does not accept the token');

  const url = 'https://github.com/harbor-labs/missing-deck';
  const skill = { orgSlug, repositoryId, url, scope: 'user' };
  await expect(owner.calls(RepoSkillService).installSkillFromGitHub(skill)).rejects.toThrow('no repository');
  // The first address is well formed but leads to nothing, and has its own message. The other two
  // are refused for their form: a local path, and a host that begins with a dash, which `ssh`
  // would read as an option.
  for (const [httpCloneUrl, reason] of [
    [url, 'There is no repository'],
    ['/etc', 'no address of a git repository'],
    ['ssh://-oProxyCommand=x', 'no address of a git repository'],
  ]) {
    const repository = { orgSlug, name: 'deck', slug: 'harbor/deck', httpCloneUrl };
    await expect(owner.calls(RepositoryService).createRepository(repository)).rejects.toThrow(reason);
  }
});

test('a template’s required variables have to be there; an update changes only what it names', async () => {
  const servers = owner.calls(RepoMcpService);
  const { items } = await owner.calls(MarketService).listMarketMcpServers({ orgSlug, query: 'sql' });
  const wanted = { orgSlug, repositoryId, marketItemId: items[0]!.id, scope: 'org' };
  // `wanted` has no `envVars` yet. The second attempt adds them to the same request, which shows
  // that the missing variable was the only obstacle.
  await expect(servers.installMcpFromMarket(wanted)).rejects.toThrow('Connection string is required');
  const { id: installId } = await servers.installMcpFromMarket({
    ...wanted,
    envVars: '{"DATABASE_URL":"x"}',
  });
  const install = { orgSlug, repositoryId, installId };
  // A field that is left out keeps its value: switching the server off must not lose the
  // variables.
  expect((await servers.updateMcpServer({ ...install, isEnabled: false })).envVars).toBe(
    '{"DATABASE_URL":"x"}',
  );
  // An empty object counts as a given value and replaces the variables, while `isEnabled` stays
  // false from the call before.
  expect(await servers.updateMcpServer({ ...install, envVars: '{}' })).toMatchObject({
    envVars: '{}',
    isEnabled: false,
  });
});

test('a platform registry that is switched off takes its skills out of the market', async () => {
  const registries = owner.calls(SkillRegistryService);
  const { items } = await registries.listSkillRegistries({ orgSlug });
  // A registry without an organisation is the platform's own.
  const platform = items.find(({ organizationId }) => organizationId === undefined)!;
  // A function rather than a value, because the market is counted before and after the switch.
  const fromThere = async () =>
    (await owner.calls(MarketService).listMarketSkills({ orgSlug })).items.filter(
      ({ registryId }) => registryId === platform.id,
    ).length;
  expect(await fromThere()).toBe(platform.skillCount);
  const { overrides } = await registries.togglePlatformRegistry({ orgSlug, id: platform.id, disabled: true });
  expect(overrides).toMatchObject([{ registryId: platform.id, isDisabled: true }]);
  expect(await fromThere()).toBe(0);
  // Deleting is refused even for the owner, who can only switch such a registry off for the
  // organisation.
  await expect(registries.deleteSkillRegistry({ orgSlug, id: platform.id })).rejects.toThrow('switched off');
});

test('an uploaded file opens for every holder of its address, and never runs as a page', async () => {
  // The file name holds a space and a sign outside Latin-1, which neither a URL nor an HTTP header
  // takes unencoded. SVG is chosen because a browser would run scripts in it when it is opened as
  // a page.
  const { url } = await member.calls(FileService).uploadFile({
    orgSlug,
    filename: 'wave ☀.svg',
    contentType: 'image/svg+xml',
    content: Buffer.from('<svg/>'),
  });
  // Sent without a token: the address alone opens the file.
  const response = await fetch(url);
  expect(await response.text()).toBe('<svg/>');
  // With this header a browser opens the file in a sandbox, where scripts don't run.
  expect(response.headers.get('content-security-policy')).toBe('sandbox');
  // Only eight characters of the address are changed, so this shows that they count and not just
  // the file name.
  expect((await fetch(url.replace(/files\/.{8}/, 'files/00000000'))).status).toBe(404);
});

test('support: a question with a file, an answer, and the file again', async () => {
  const support = owner.calls(SupportTicketService);
  const { id } = await support.createSupportTicket({
    title: 'Gate beeps',
    category: 'bug',
    content: 'Listen',
    priority: 'low',
  });
  const content = Buffer.from('beep');
  // The same description goes into both calls, so the announced size and the recorded one can't
  // differ.
  const file = { filename: 'beep.txt', contentType: 'text/plain', size: BigInt(content.length) };
  const { putUrl, storageKey } = await support.presignAttachmentUpload({ ticketId: id, ...file });
  // The bytes go to the address first; only then is the file tied to the ticket by its storage
  // key.
  await put(putUrl, content);
  await support.associateAttachments({ ticketId: id, attachments: [{ storageKey, ...file }] });
  // The answer arrives as a form sent to the service's own support page, not through the client's
  // API. `redirect: 'manual'` keeps `fetch` from following where the page leads afterwards.
  const answer = new URLSearchParams({ content: 'Loud indeed', status: 'resolved' });
  await fetch(`${service.address}/support/${id}`, { method: 'POST', body: answer, redirect: 'manual' });

  const { ticket, messages } = await support.getSupportTicket({ id });
  expect(ticket?.status).toBe('resolved');
  expect(messages.map(({ content: text, isAdminReply }) => [text, isAdminReply])).toEqual([
    ['Listen', false],
    ['Loud indeed', true],
  ]);
  // The file was attached before there was an answer, and belongs to the opening message.
  const [attachment] = messages[0]!.attachments;
  const { url } = await support.getAttachmentUrl({ attachmentId: attachment!.id });
  expect(await (await fetch(url)).text()).toBe('beep');
  // Another member of the same organisation gets "not found" for the ticket and also for its file,
  // even with the right ids.
  const theirs = member.calls(SupportTicketService);
  await expect(theirs.getSupportTicket({ id })).rejects.toThrow('not found');
  await expect(theirs.getAttachmentUrl({ attachmentId: attachment!.id })).rejects.toThrow('not found');
});
