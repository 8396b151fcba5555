// The users' connections to git hosting services, and the repositories that can be imported from there.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type RepositoryProviderSchema,
  UserRepositoryProviderService,
} from '@corvantile/schema/user_credential';
import type { Service } from '../backend.ts';
import { checkedName, invalid } from '../frame/problem.ts';
import { identities } from '../records/accounts.ts';
import { acceptsToken, checkToken, hostedRepositories } from '../records/hosted-repositories.ts';
import {
  ownRepositoryProvider,
  type RepositoryProviderRecord,
  repositoryProviders,
} from '../records/repository-providers.ts';

/**
 * Compared letter for letter when a connection is created, so "GitHub" is refused. The type can't
 * be changed later, as updating doesn't read it.
 */
const PROVIDER_TYPES = ['github', 'gitlab', 'gitee', 'generic'];

/**
 * Connections belong to a user, not to an organization, so the methods start from `access.user`.
 * Those that take an id look it up through `ownRepositoryProvider` with the caller's id, and
 * records go out to the client only through `providerMessage`, which holds back the token.
 */
export const repositoryProviderService: Service = {
  routes(router, { store, access }) {
    // Taking `botToken` out of the record before the spread keeps the token itself from reaching
    // the client. The two flags are worked out anew for each answer and override the stored ones:
    // a record with a token and `hasBotToken: false` goes out with `true`.
    const providerMessage = ({
      botToken,
      ...provider
    }: RepositoryProviderRecord): MessageInitShape<typeof RepositoryProviderSchema> => ({
      ...provider,
      hasBotToken: botToken !== '',
      hasIdentity: Boolean(
        identities(store).find(
          (identity) => identity.userId === provider.userId && identity.provider === provider.providerType,
        ),
      ),
    });

    router.service(UserRepositoryProviderService, {
      listRepositoryProviders(_request, context) {
        const user = access.user(context);
        const items = repositoryProviders(store).filter(({ userId }) => userId === user.id);
        return { items: items.map(providerMessage), total: items.length };
      },

      createRepositoryProvider({ providerType, name, baseUrl, botToken }, context) {
        const user = access.user(context);
        if (!PROVIDER_TYPES.includes(providerType))
          throw invalid(`"${providerType}" is no kind of connection`);
        const now = new Date().toISOString();
        // Has to be read before `add`, or the new connection would be found and no first one would
        // become the default.
        const isFirst = !repositoryProviders(store).find(({ userId }) => userId === user.id);
        // The name and address are checked while this object is built, so a refusal leaves the
        // store unchanged. The stored `hasBotToken` and `hasIdentity` may stay false, because
        // `providerMessage` replaces them.
        const provider = repositoryProviders(store).add({
          $typeName: 'proto.user_credential.v1.RepositoryProvider',
          userId: user.id,
          providerType,
          name: checkedName(name),
          baseUrl: checkedBaseUrl(baseUrl),
          botToken: botToken.trim(),
          clientId: '',
          hasClientId: false,
          hasBotToken: false,
          hasIdentity: false,
          isDefault: isFirst,
          isActive: true,
          createdAt: now,
          updatedAt: now,
        });
        return providerMessage(provider);
      },

      updateRepositoryProvider({ id, name, baseUrl, botToken, isActive }, context) {
        const provider = ownRepositoryProvider(store, access.user(context).id, id);
        // A field left undefined keeps its stored value, and only a name or address that was sent
        // is checked again. An empty token is not the same as an absent one: it replaces the
        // stored token, after which `hasBotToken` is false.
        return providerMessage(
          repositoryProviders(store).change(id, {
            name: name === undefined ? provider.name : checkedName(name),
            baseUrl: baseUrl === undefined ? provider.baseUrl : checkedBaseUrl(baseUrl),
            botToken: botToken ?? provider.botToken,
            isActive: isActive ?? provider.isActive,
            updatedAt: new Date().toISOString(),
          }),
        );
      },

      deleteRepositoryProvider({ id }, context) {
        // The id to remove is taken from the record that the ownership lookup returned, so nothing
        // is removed without that lookup.
        repositoryProviders(store).remove(ownRepositoryProvider(store, access.user(context).id, id).id);
        return {};
      },

      testRepositoryProviderConnection({ id }, context) {
        const provider = ownRepositoryProvider(store, access.user(context).id, id);
        // The flags come from `providerMessage`, so the test goes by what the client is shown.
        // Either a token or an identity is enough to go on.
        const { hasBotToken, hasIdentity } = providerMessage(provider);
        if (!hasBotToken && !hasIdentity) return { success: false, message: 'There is no token to try' };
        // A token that isn't accepted is a result of the test, not an error of the request, so
        // it's returned with `success: false` instead of thrown.
        if (!acceptsToken(provider)) {
          return { success: false, message: `${provider.baseUrl} does not accept the token` };
        }
        return { success: true, message: `Connected to ${provider.baseUrl}` };
      },

      listProviderRepositories({ id, page, perPage, search }, context) {
        const provider = ownRepositoryProvider(store, access.user(context).id, id);
        // Comes before the listing, so that a token that is refused ends the request with an error
        // and not with a list.
        checkToken(provider);
        const found = hostedRepositories(provider, search);
        // Zero or less means 20, and 500 is cut to 100. Pages count from 1, and lower ones are
        // read as 1: page 3 of 20 starts at 40 and holds the items 40 to 59. A page past the end
        // is empty, but `total` still counts all that were found.
        const size = Math.min(100, perPage > 0 ? perPage : 20);
        const start = (Math.max(1, page) - 1) * size;
        return { items: found.slice(start, start + size), total: found.length };
      },
    });
  },

  // Gives the owner two connections that share the fields of `provider` and differ in type, name,
  // address, token and default. Only one of them is the default, as `createRepositoryProvider`
  // would have it.
  seed({ store }, { owner, minutesAgo }) {
    const at = { createdAt: minutesAgo(90_000), updatedAt: minutesAgo(20_000) };
    const provider = {
      $typeName: 'proto.user_credential.v1.RepositoryProvider' as const,
      userId: owner.id,
      clientId: '',
      hasClientId: false,
      hasBotToken: false,
      hasIdentity: false,
      isActive: true,
      ...at,
    };
    repositoryProviders(store).add({
      ...provider,
      providerType: 'github',
      name: 'Harbor on GitHub',
      baseUrl: 'https://github.com',
      botToken: 'demo-token',
      isDefault: true,
    });
    repositoryProviders(store).add({
      ...provider,
      providerType: 'gitlab',
      name: 'GitLab',
      baseUrl: 'https://gitlab.com',
      botToken: 'invalid-since-march',
      isDefault: false,
    });
  },
};

/**
 * Accepts http and https addresses only. For a text that doesn't parse, `URL.parse` gives null, so
 * the protocol is undefined and both comparisons refuse it.
 */
function checkedBaseUrl(text: string): string {
  const url = URL.parse(text.trim());
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:')
    throw invalid('Enter the address of the git service');
  // Returns the text as typed, not the parsed form, which would add a slash after a bare host. The
  // slashes at the end go, so "host//" becomes "host"; the lookbehind lets a match start only at
  // the first slash of a run. Webhook registration compares this address exactly, so a leftover
  // slash would make it a different one.
  return text.trim().replace(/(?<!\/)\/+$/, '');
}
