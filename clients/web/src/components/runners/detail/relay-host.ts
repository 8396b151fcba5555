// A relay's address as the table of connections shows it.

/** Host and port of an address; any other text stays as it is. */
export function extractRelayHost(url: string): string {
  return URL.parse(url)?.host || url;
}
