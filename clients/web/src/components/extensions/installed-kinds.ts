// Skills and MCP servers, as `useInstalled` handles them.
import {
  type InstalledMcpServer,
  listRepoMcpServers,
  uninstallMcpServer,
  updateMcpServer,
} from '@/lib/extensions/repository-mcp-client.ts';
import {
  type InstalledSkill,
  listRepoSkills,
  uninstallSkill,
  updateSkill,
} from '@/lib/extensions/repository-skill-client.ts';
import type { InstalledKind } from './use-installed.ts';

/**
 * The two sets of functions and text keys through which `useInstalled` can treat skills and MCP
 * servers alike: list, update, uninstall, and name an entry. The types tie each set to its own
 * kind of entry. A server with an empty name goes by its slug.
 */
export const serverName = ({ name, slug }: Pick<InstalledMcpServer, 'name' | 'slug'>) => name || slug;

export const SKILLS: InstalledKind<InstalledSkill> = {
  list: listRepoSkills,
  update: updateSkill,
  uninstall: uninstallSkill,
  // Skills go by their slug, with no fallback as in `serverName`.
  nameOf: ({ slug }) => slug,
  texts: {
    failedToLoad: 'extensions.failedToLoadSkills',
    confirmUninstall: 'extensions.confirmUninstallSkill',
    uninstallDescription: 'extensions.uninstallSkillDescription',
  },
};

export const MCP_SERVERS: InstalledKind<InstalledMcpServer> = {
  list: listRepoMcpServers,
  update: updateMcpServer,
  uninstall: uninstallMcpServer,
  nameOf: serverName,
  texts: {
    failedToLoad: 'extensions.failedToLoadMcpServers',
    confirmUninstall: 'extensions.confirmUninstallMcp',
    uninstallDescription: 'extensions.uninstallMcpDescription',
  },
};
