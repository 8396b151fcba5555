/** A time as the service sends it, as date and time in the user's own way; empty when there is none to read. */
export function localMoment(time: string | null | undefined): string {
  const moment = new Date(time ?? '');
  return Number.isNaN(moment.getTime()) ? '' : moment.toLocaleString();
}
