// The titles of the activities' side panels in a narrow window.

const TITLES: Readonly<Record<string, string>> = {
  workspace: 'Workspace',
  tickets: 'Tickets',
  channels: 'Channels',
  mesh: 'Mesh',
  repositories: 'Repositories',
  runners: 'Runners',
  settings: 'Settings',
  loops: 'Loops',
  blocks: 'Blocks',
  infra: 'Infra',
};

export function getActivityTitle(activity: string): string {
  return (Object.hasOwn(TITLES, activity) && TITLES[activity]) || '';
}
