/** The registration of this machine's runner, from its configuration file. */
export interface RunnerRegistration {
  readonly nodeId: string;
  /** The organisation that it belongs to; empty when the configuration doesn't tell. */
  readonly orgSlug: string;
  /** The service that it belongs to, if that is another than this application's. */
  readonly otherServer: string;
}
