// The MCP servers installed in a repository.
import {
  type InstalledMcpServer as InstalledMcpServerMessage,
  RepoMcpService,
} from '@corvantile/schema/extension';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';
import type { ExtensionScope } from './extension-scope.ts';
import {
  parseArgsArray,
  parseEnvVars,
  parseHeaders,
  serializeArgs,
  serializeJsonObject,
} from './json-text.ts';

const methods = RepoMcpService.method;

export type EnvVars = Record<string, string>;

export interface InstalledMcpServer {
  id: number;
  organization_id: number;
  repository_id: number;
  /**
   * Null when the message names no market item. It is tested against undefined before the
   * conversion, because `Number(undefined)` would give NaN.
   */
  market_item_id: number | null;
  scope: string;
  /**
   * 0 when the message names no installer, so 0 must not be looked up as a user.
   */
  installed_by: number;
  name: string;
  slug: string;
  transport_type: string;
  command: string;
  /**
   * Null when the stored text isn't a JSON list, which differs from an empty list.
   */
  args: string[] | null;
  http_url: string;
  http_headers: Record<string, string> | null;
  /**
   * Unlike `args` and `http_headers` this is never null: text that can't be read as an object
   * gives `{}`, the same as a server without variables. Values that aren't strings are left out,
   * so `{"A":"1","B":2}` becomes `{A: '1'}`.
   */
  env_vars: EnvVars;
  is_enabled: boolean;
}

/**
 * Shared by the list, both installs and the update, so a change here shows in each of their
 * results. The three JSON texts are parsed here, and unreadable content doesn't make the
 * conversion throw.
 */
export function fromProtoInstalledMcp(server: InstalledMcpServerMessage): InstalledMcpServer {
  return {
    id: Number(server.id),
    organization_id: Number(server.organizationId),
    repository_id: Number(server.repositoryId),
    market_item_id: server.marketItemId === undefined ? null : Number(server.marketItemId),
    scope: server.scope,
    installed_by: Number(server.installedBy ?? 0),
    name: server.name,
    slug: server.slug,
    transport_type: server.transportType,
    command: server.command,
    args: parseArgsArray(server.args),
    http_url: server.httpUrl,
    http_headers: parseHeaders(server.httpHeaders),
    env_vars: parseEnvVars(server.envVars),
    is_enabled: server.isEnabled,
  };
}

export async function listRepoMcpServers(
  orgSlug: string,
  repositoryId: Id,
  { scope }: { scope: ExtensionScope },
): Promise<Page<InstalledMcpServer>> {
  // Ids may come in any form that `Id` allows; `id64` brings them to the one that the message
  // needs.
  const fields = { orgSlug, repositoryId: id64(repositoryId), scope };
  return pageOf(await call(methods.listRepoMcpServers, fields), fromProtoInstalledMcp);
}

export async function installMcpFromMarket(
  orgSlug: string,
  repositoryId: Id,
  { marketItemId, scope, envVars }: { marketItemId: Id; scope: ExtensionScope; envVars?: EnvVars },
): Promise<InstalledMcpServer> {
  // `envVars` travels as JSON text. Left out, it stays undefined, while `{}` is sent as the text
  // '{}'.
  const reply = await call(methods.installMcpFromMarket, {
    orgSlug,
    repositoryId: id64(repositoryId),
    marketItemId: id64(marketItemId),
    scope,
    envVars: serializeJsonObject(envVars),
  });
  return fromProtoInstalledMcp(reply);
}

export interface CustomMcpServer {
  name: string;
  slug: string;
  transportType: string;
  command?: string;
  args?: string[];
  httpUrl?: string;
  httpHeaders?: Record<string, string>;
  scope: ExtensionScope;
  envVars?: EnvVars;
}

/**
 * The three structured fields are taken out of the spread because the message wants them as JSON
 * text; `args: ['a', 'b']` is sent as '["a","b"]'. The remaining fields pass through under their
 * own names, so a new plain field of `CustomMcpServer` must be named as in the message.
 */
export async function installCustomMcpServer(
  orgSlug: string,
  repositoryId: Id,
  { args, httpHeaders, envVars, ...server }: CustomMcpServer,
): Promise<InstalledMcpServer> {
  const reply = await call(methods.installCustomMcpServer, {
    ...server,
    orgSlug,
    repositoryId: id64(repositoryId),
    args: serializeArgs(args),
    httpHeaders: serializeJsonObject(httpHeaders),
    envVars: serializeJsonObject(envVars),
  });
  return fromProtoInstalledMcp(reply);
}

/** Absent fields stay unchanged; the variables are replaced as a whole. */
export async function updateMcpServer(
  orgSlug: string,
  repositoryId: Id,
  installId: Id,
  { isEnabled, envVars }: { isEnabled?: boolean; envVars?: EnvVars },
): Promise<InstalledMcpServer> {
  // `{ isEnabled: false }` leaves `envVars` undefined and so touches only the switch, whereas
  // `envVars: {}` sends '{}' and clears the variables. To change one variable, pass the complete
  // map, or the others are lost.
  const reply = await call(methods.updateMcpServer, {
    orgSlug,
    repositoryId: id64(repositoryId),
    installId: id64(installId),
    isEnabled,
    envVars: serializeJsonObject(envVars),
  });
  return fromProtoInstalledMcp(reply);
}

export async function uninstallMcpServer(orgSlug: string, repositoryId: Id, installId: Id): Promise<void> {
  const ids = { orgSlug, repositoryId: id64(repositoryId), installId: id64(installId) };
  // The reply is ignored; a failed call rejects and reaches the caller.
  await call(methods.uninstallMcpServer, ids);
}
