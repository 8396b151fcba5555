/** Formats a time of the service as local date and time. Empty for missing and invalid times. */
export function localMoment(time: string | null | undefined): string {
  const moment = new Date(time ?? '');
  return Number.isNaN(moment.getTime()) ? '' : moment.toLocaleString();
}
