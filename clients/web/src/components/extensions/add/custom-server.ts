// An MCP server described by the user: the form, and the request made from it.
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import type { CustomMcpServer } from '@/lib/extensions/repository-mcp-client.ts';
import { type EnvVarRow, variablesOf } from '../env-var-rows.ts';

export const TRANSPORTS = ['stdio', 'sse', 'http'] as const;

export interface CustomServerForm {
  name: string;
  slug: string;
  transport: (typeof TRANSPORTS)[number];
  command: string;
  /** One line. */
  args: string;
  httpUrl: string;
  envVars: EnvVarRow[];
}

export const EMPTY_SERVER: CustomServerForm = {
  name: '',
  slug: '',
  transport: 'stdio',
  command: '',
  args: '',
  httpUrl: '',
  envVars: [],
};

/** Fields of the other transport stay in the form, but are not sent. */
export function serverToInstall(form: CustomServerForm, scope: ExtensionScope): CustomMcpServer {
  const isLocal = form.transport === 'stdio';
  const args = form.args.split(/\s+/).filter(Boolean);
  const envVars = variablesOf(form.envVars);
  return {
    name: form.name.trim(),
    slug: form.slug.trim(),
    transportType: form.transport,
    command: (isLocal && form.command.trim()) || undefined,
    args: isLocal && args.length > 0 ? args : undefined,
    httpUrl: (!isLocal && form.httpUrl.trim()) || undefined,
    envVars: Object.keys(envVars).length > 0 ? envVars : undefined,
    scope,
  };
}
