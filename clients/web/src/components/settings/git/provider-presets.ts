// The git hosting services that can be connected, with the addresses of their public sites.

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

/** Placeholder for a personal access token. */
export const TOKEN_EXAMPLE = 'ghp_... / glpat-...';
