// Labels for the kinds of git credentials.

const LABELS: Readonly<Record<string, string>> = {
  runner_local: 'Runner Local',
  oauth: 'OAuth',
  pat: 'Personal Access Token',
  ssh_key: 'SSH Key',
};

export function getCredentialTypeLabel(type: string): string {
  return Object.hasOwn(LABELS, type) ? (LABELS[type] ?? type) : type;
}
