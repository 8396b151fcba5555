// MCP servers installed in a repository, from a template of the market or described by hand.
import { create } from '@bufbuild/protobuf';
import {
  type InstalledMcpServer,
  InstalledMcpServerSchema,
  RepoMcpService,
} from '@corvantile/schema/extension';
import type { Service } from '../backend.ts';
import type { Member } from '../frame/access.ts';
import { readJsonObject } from '../frame/json-object.ts';
import { page } from '../frame/paging.ts';
import { checkedName, invalid, notFound, problem } from '../frame/problem.ts';
import { installedMcpServers, installTarget, isInstalledFor, ownInstall } from '../records/extensions.ts';
import { MARKET_MCP_SERVERS } from '../records/market.ts';
import { visibleRepository } from '../records/repositories.ts';

/**
 * The fields an install can't do without are required, the rest optional. Who installed the
 * server, for which organization, and that it starts enabled are left out on purpose: `install`
 * fills them in.
 */
type NewServer = Pick<InstalledMcpServer, 'repositoryId' | 'scope' | 'name' | 'slug' | 'transportType'> &
  Partial<InstalledMcpServer>;

/**
 * Both ways of installing take the same path: find the member, call `installTarget`, check the
 * request, then hand the fields to `install`, which alone adds records. Updating and uninstalling
 * go through `ownInstall` before they touch the store, since the store itself is given no more
 * than the install id.
 */
export const repositoryMcpService: Service = {
  routes(router, { store, access }) {
    // The slug must be new among the installs that `isInstalledFor` picks for this user,
    // repository and scope, which is the same filter that the list uses. The check has to precede
    // `add`, or the new record would find itself.
    const install = ({ org, user }: Member, server: NewServer) => {
      const isThere = installedMcpServers(store)
        .filter(isInstalledFor(user.id, server.repositoryId, server.scope))
        .some(({ slug }) => slug === server.slug);
      if (isThere) throw problem('ALREADY_EXISTS', `The MCP server "${server.slug}" is installed already`);
      // The order of the fields matters: those of the caller follow the defaults and may replace
      // them, while `$typeName` comes last and is cleared, so that `create` builds a new message
      // from plain fields.
      return installedMcpServers(store).add(
        create(InstalledMcpServerSchema, {
          organizationId: org.id,
          installedBy: user.id,
          isEnabled: true,
          ...server,
          $typeName: undefined,
        }),
      );
    };

    router.service(RepoMcpService, {
      listRepoMcpServers({ orgSlug, repositoryId, scope }, context) {
        const { org, user } = access.member(context, orgSlug);
        // The filter below gets user, repository and scope but no organization, so this call is
        // what ties the repository to the organization of the request. Its result isn't needed.
        visibleRepository(store, org.id, user.id, repositoryId);
        const found = installedMcpServers(store).filter(isInstalledFor(user.id, repositoryId, scope));
        return page(found, { limit: 500 });
      },

      installMcpFromMarket({ orgSlug, repositoryId, marketItemId, scope, envVars = '' }, context) {
        const member = access.member(context, orgSlug);
        installTarget(store, member, repositoryId, scope);
        const template = MARKET_MCP_SERVERS.find(({ id }) => id === marketItemId);
        if (!template) throw notFound('MCP server');
        // The parsed values serve the check below only. What gets stored is the text as it was
        // sent.
        const values = readTexts(envVars);
        // An empty text counts as missing: with a required `TOKEN`, both `{}` and `{"TOKEN": ""}`
        // are refused. Variables that the template doesn't name pass unnoticed.
        const missing = template.envVarSchema.find(({ name, required }) => required && !values[name]);
        if (missing) throw invalid(`${missing.label || missing.name} is required`);
        // Name, slug and the way to start come from the template, not from the request. As the
        // slug is fixed, a second install of the same template for the same user, repository and
        // scope ends in ALREADY_EXISTS.
        return install(member, {
          repositoryId,
          scope,
          marketItemId,
          name: template.name,
          slug: template.slug,
          transportType: template.transportType,
          command: template.command,
          args: template.defaultArgs,
          httpUrl: template.defaultHttpUrl,
          envVars,
        });
      },

      installCustomMcpServer(request, context) {
        const member = access.member(context, request.orgSlug);
        const { repositoryId, scope, transportType } = request;
        installTarget(store, member, repositoryId, scope);
        // Separators stand singly between letters or digits: `my-server_2` passes, while
        // `my--server`, `-server` and `My-server` don't.
        if (!/^[a-z0-9]+([-_][a-z0-9]+)*$/.test(request.slug)) {
          throw invalid('A slug has lowercase letters, numbers and single hyphens');
        }
        // Only `stdio` starts a command; any other transport needs an address that parses. A
        // missing address becomes an empty text, which doesn't parse and so is refused too.
        if (transportType === 'stdio' ? !request.command?.trim() : !URL.canParse(request.httpUrl ?? '')) {
          throw invalid(
            transportType === 'stdio' ? 'Enter the command to start' : 'Enter the server’s address',
          );
        }
        // Both calls are made only to refuse bad input before anything is stored; their results
        // are dropped.
        readTexts(request.envVars);
        readTexts(request.httpHeaders);
        return install(member, {
          repositoryId,
          scope,
          transportType,
          name: checkedName(request.name, 'An MCP server'),
          slug: request.slug,
          command: request.command ?? '',
          args: request.args ?? '',
          httpUrl: request.httpUrl ?? '',
          httpHeaders: request.httpHeaders ?? '',
          envVars: request.envVars ?? '',
        });
      },

      updateMcpServer({ orgSlug, repositoryId, installId, isEnabled, envVars }, context) {
        const member = access.member(context, orgSlug);
        const server = ownInstall(
          store,
          installedMcpServers(store).get(installId),
          member,
          repositoryId,
          'MCP server',
        );
        // Absent variables are read as an empty text here, and the stored ones stay, because `??`
        // below replaces only null and undefined. So `isEnabled: false` does switch the server
        // off.
        readTexts(envVars);
        return installedMcpServers(store).change(installId, {
          isEnabled: isEnabled ?? server.isEnabled,
          envVars: envVars ?? server.envVars,
        });
      },

      uninstallMcpServer({ orgSlug, repositoryId, installId }, context) {
        const member = access.member(context, orgSlug);
        ownInstall(store, installedMcpServers(store).get(installId), member, repositoryId, 'MCP server');
        installedMcpServers(store).remove(installId);
        return {};
      },
    });
  },
};

/** A JSON object of texts; refuses anything else. */
function readTexts(json = ''): Record<string, string> {
  // An empty object passes, since `every` holds for no values. `{"PORT": "8080"}` passes as well,
  // but `{"PORT": 8080}` is refused because its value is a number.
  const value = readJsonObject(json);
  if (!value || !Object.values(value).every((text) => typeof text === 'string')) {
    throw invalid('Variables and headers are a JSON object of texts');
  }
  return value as Record<string, string>;
}
