// The organisation's market: skills, and templates of MCP servers.
import {
  type EnvVarSchemaEntry as EnvVarSchemaMessage,
  type MarketMcpServer as MarketMcpServerMessage,
  MarketService,
  type MarketSkill as MarketSkillMessage,
} from '@corvantile/schema/extension';
import { call, type Page, pageOf } from '@/lib/requests/service-call.ts';
import { parseJsonArrayOfStrings } from './json-text.ts';

export interface MarketSkill {
  id: number;
  registry_id: number;
  slug: string;
  display_name: string;
  description: string;
  license: string;
  category: string;
  content_sha: string;
  version: string;
  is_active: boolean;
}

/** A variable that a template asks for. */
export interface EnvVarSchemaEntry {
  name: string;
  label: string;
  required: boolean;
  /** Entered in a masked field. */
  sensitive: boolean;
  placeholder?: string;
}

export interface MarketMcpServer {
  id: number;
  slug: string;
  name: string;
  description: string;
  icon: string;
  /** "stdio", "sse" or "http". */
  transport_type: string;
  command: string;
  /**
   * Null when the template's text isn't a JSON list. Entries that aren't strings are dropped, so
   * `["-y", 1]` arrives as `["-y"]`.
   */
  default_args: string[] | null;
  default_http_url: string;
  env_var_schema: EnvVarSchemaEntry[];
  category: string;
  /** "registry", "seed" (built in) or "admin". */
  source?: string;
  registry_name?: string;
  version?: string;
  repository_url?: string;
}

/**
 * Both filters are optional and reach the request unchanged; a filter left out is passed as
 * undefined, not as an empty string.
 */
export interface MarketQuery {
  query?: string;
  category?: string;
}

/**
 * Ids are 64-bit in the messages and become plain numbers here, which is exact only up to 2^53 - 1
 * (9007199254740991). A larger id would be rounded without an error.
 */
export function fromProtoSkill(skill: MarketSkillMessage): MarketSkill {
  return {
    id: Number(skill.id),
    registry_id: Number(skill.registryId),
    slug: skill.slug,
    display_name: skill.displayName,
    description: skill.description,
    license: skill.license,
    category: skill.category,
    content_sha: skill.contentSha,
    version: skill.version,
    is_active: skill.isActive,
  };
}

function fromProtoSchemaEntry(entry: EnvVarSchemaMessage): EnvVarSchemaEntry {
  const { name, label, required, sensitive, placeholder } = entry;
  // An empty placeholder becomes undefined, so afterwards '' and a missing one can't be told
  // apart.
  return { name, label, required, sensitive, placeholder: placeholder || undefined };
}

/**
 * The optional texts `source`, `registry_name`, `version` and `repository_url` become undefined
 * when empty, while the required ones keep ''. The closing `satisfies` demands every key of the
 * interface, optional ones too, so a field added there but forgotten here fails to compile instead
 * of silently staying absent.
 */
export function fromProtoMcp(server: MarketMcpServerMessage): MarketMcpServer {
  return {
    id: Number(server.id),
    slug: server.slug,
    name: server.name,
    description: server.description,
    icon: server.icon,
    transport_type: server.transportType,
    command: server.command,
    default_args: parseJsonArrayOfStrings(server.defaultArgs),
    default_http_url: server.defaultHttpUrl,
    env_var_schema: server.envVarSchema.map(fromProtoSchemaEntry),
    category: server.category,
    source: server.source || undefined,
    registry_name: server.registryName || undefined,
    version: server.version || undefined,
    repository_url: server.repositoryUrl || undefined,
  } satisfies Record<keyof MarketMcpServer, unknown>;
}

export async function listMarketSkills(
  orgSlug: string,
  { query, category }: MarketQuery = {},
): Promise<Page<MarketSkill>> {
  // The request names no offset or limit, so how much comes back is up to the service; the list of
  // MCP servers lets its caller choose.
  const reply = await call(MarketService.method.listMarketSkills, { orgSlug, query, category });
  return pageOf(reply, fromProtoSkill);
}

export async function listMarketMcpServers(
  orgSlug: string,
  { query, category, offset, limit }: MarketQuery & { offset?: number; limit?: number } = {},
): Promise<Page<MarketMcpServer>> {
  // With the default `{}` all four options are undefined, so the organisation alone decides what
  // is asked for.
  const fields = { orgSlug, query, category, offset, limit };
  return pageOf(await call(MarketService.method.listMarketMcpServers, fields), fromProtoMcp);
}
