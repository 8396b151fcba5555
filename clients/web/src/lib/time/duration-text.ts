// How long something took, in its two largest units: "45s", "1m 30s", "2h 5m".

export function formatDuration(seconds: number): string {
  if (seconds < 60) return `${seconds}s`;
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  const parts = hours > 0 ? [`${hours}h`, minutes && `${minutes}m`] : [`${minutes}m`, `${seconds % 60}s`];
  return parts.filter((part) => part && part !== '0s').join(' ');
}
