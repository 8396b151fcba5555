// The git hosting services that one can connect to, with the addresses of their public sites.

export interface ProviderPreset {
  type: 'github' | 'gitlab' | 'gitee';
  name: string;
  defaultUrl: string;
}

export const PROVIDERS: readonly [ProviderPreset, ...ProviderPreset[]] = [
  { type: 'github', name: 'GitHub', defaultUrl: 'https://github.com' },
  { type: 'gitlab', name: 'GitLab', defaultUrl: 'https://gitlab.com' },
  { type: 'gitee', name: 'Gitee', defaultUrl: 'https://gitee.com' },
];

/** How personal access tokens of these services look. */
export const TOKEN_EXAMPLE = 'ghp_... / glpat-...';
