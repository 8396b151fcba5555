// What the market offers: skills, each from a registry, and templates of MCP servers.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  type MarketMcpServer,
  MarketMcpServerSchema,
  type MarketSkill,
  MarketSkillSchema,
} from '@corvantile/schema/extension';
import { hashOf } from '../frame/sessions.ts';

type SkillRow = [slug: string, displayName: string, category: string, description: string];

/** By the last part of the registry's address. */
const SKILLS: Readonly<Record<string, SkillRow[]>> = {
  'everyday-skills': [
    [
      'write-tests',
      'Write tests',
      'quality',
      'Finds what is untested and writes the tests that would have caught a fault',
    ],
    ['review-changes', 'Review changes', 'quality', 'Reads a diff as a careful colleague would, risks first'],
    [
      'explain-codebase',
      'Explain a codebase',
      'learning',
      'Draws a map of the parts and how they talk to each other',
    ],
    [
      'upgrade-dependencies',
      'Upgrade dependencies',
      'maintenance',
      'One package at a time, with its notes read and the tests run',
    ],
    [
      'write-changelog',
      'Write the changelog',
      'writing',
      'Turns merged work into sentences that customers understand',
    ],
    [
      'find-slow-queries',
      'Find slow queries',
      'performance',
      'Reads query plans and proposes the index that is missing',
    ],
    [
      'check-accessibility',
      'Check accessibility',
      'quality',
      'Keyboard, names, contrast and focus of every screen',
    ],
  ],
  'ops-skills': [
    ['read-logs', 'Read logs', 'operations', 'Groups errors, finds the first one and what came before it'],
    [
      'plan-migration',
      'Plan a migration',
      'operations',
      'Steps that can each be undone, and how to tell that they worked',
    ],
    [
      'rotate-secrets',
      'Rotate secrets',
      'security',
      'Finds every place where a secret is used before it changes',
    ],
    [
      'write-runbook',
      'Write a runbook',
      'writing',
      'What to do at three in the morning, in the order in which to do it',
    ],
  ],
};

/** The skills in a registry; an address that the service does not know has a few of its own. */
export function skillsIn(registryId: bigint, repositoryUrl: string): MarketSkill[] {
  const name =
    repositoryUrl
      .replace(/\.git$/, '')
      .split('/')
      .at(-1) ?? '';
  const rows =
    SKILLS[name] ??
    ['conventions', 'release', 'onboarding'].map(
      (topic): SkillRow => [`${name}-${topic}`, `${name}: ${topic}`, 'team', `How we do ${topic} here`],
    );
  return rows.map(([slug, displayName, category, description], index) =>
    create(MarketSkillSchema, {
      id: registryId * 1000n + BigInt(index + 1),
      registryId,
      slug,
      displayName,
      description,
      license: 'MIT',
      category,
      contentSha: hashOf(slug),
      version: `1.${index}.0`,
      isActive: true,
    }),
  );
}

type Template = Exclude<MessageInitShape<typeof MarketMcpServerSchema>, MarketMcpServer>;

const packaged = (name: string, ...args: string[]): Template => ({
  transportType: 'stdio',
  command: 'npx',
  defaultArgs: JSON.stringify(['-y', `@mcp/${name}`, ...args]),
});
const hosted = (defaultHttpUrl: string, transportType = 'http'): Template => ({
  transportType,
  defaultHttpUrl,
});
const secret = (name: string, label: string, placeholder = '') => ({
  name,
  label,
  placeholder,
  required: true,
  sensitive: true,
});

const TEMPLATES: Template[] = [
  {
    slug: 'filesystem',
    name: 'Files',
    description: 'Reads and writes files in the folders that you name',
    category: 'files',
    source: 'seed',
    ...packaged('filesystem', '/workspace'),
  },
  {
    slug: 'git-hosting',
    name: 'Git hosting',
    description: 'Issues, merge requests and reviews of your git service',
    category: 'development',
    source: 'seed',
    ...packaged('git-hosting'),
    envVarSchema: [
      secret('GIT_TOKEN', 'Access token'),
      { name: 'GIT_HOST', label: 'Host', placeholder: 'https://git.example.com' },
    ],
  },
  {
    slug: 'browser',
    name: 'Browser',
    description: 'Opens pages, clicks, types and takes screenshots',
    category: 'testing',
    source: 'seed',
    ...packaged('browser', '--headless'),
  },
  {
    slug: 'sql-database',
    name: 'SQL database',
    description: 'Asks a database questions and explains its tables',
    category: 'data',
    source: 'seed',
    ...packaged('sql', '--read-only'),
    envVarSchema: [secret('DATABASE_URL', 'Connection string', 'postgres://user:password@host/database')],
  },
  {
    slug: 'error-tracker',
    name: 'Error tracker',
    description: 'Brings crash reports with their stack traces into the conversation',
    category: 'operations',
    source: 'registry',
    registryName: 'Community registry',
    version: '2.4.1',
    repositoryUrl: 'https://github.com/mcp-community/error-tracker',
    ...hosted('https://mcp.errors.example/v1'),
    envVarSchema: [secret('TRACKER_TOKEN', 'Token')],
  },
  {
    slug: 'design-files',
    name: 'Design files',
    description: 'Measures, colours and texts of your designs',
    category: 'design',
    source: 'registry',
    registryName: 'Community registry',
    version: '0.9.0',
    ...hosted('https://mcp.design.example/sse', 'sse'),
  },
  {
    slug: 'harbor-timetable',
    name: 'Harbor timetable',
    description: 'Departures and ships of the test harbour',
    category: 'internal',
    source: 'admin',
    ...hosted('https://timetable.harbor.example/mcp'),
  },
];

const MORE =
  'calendar contacts mail chat wiki spreadsheet slides forms survey translation dictionary maps weather ' +
  'currency invoices payroll storage backups queue cache search-index metrics traces uptime dns certificates ' +
  'containers clusters functions secrets feature-flags experiments analytics notebooks datasets models images ' +
  'audio video fonts icons tests coverage lint packages licenses changelog roadmap timesheets travel recipes';

/** Longer than one page of the market. */
export const MARKET_MCP_SERVERS: readonly MarketMcpServer[] = [
  ...TEMPLATES,
  ...MORE.split(' ').map(
    (slug, index): Template => ({
      slug,
      name: slug.charAt(0).toUpperCase() + slug.slice(1).replaceAll('-', ' '),
      description: `Gives agents your ${slug.replaceAll('-', ' ')}`,
      category: ['office', 'operations', 'data'][index % 3],
      source: 'registry',
      registryName: 'Community registry',
      version: `1.${index % 10}.${index % 4}`,
      repositoryUrl: `https://github.com/mcp-community/${slug}`,
      ...packaged(slug),
    }),
  ),
].map((template, index) => create(MarketMcpServerSchema, { ...template, id: BigInt(index + 1) }));
