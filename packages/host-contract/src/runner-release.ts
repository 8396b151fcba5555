// The release of the runner program that this application installs on its own machine. Set it here when you build the
// application for a service of your own; for development, CORVANTILE_RUNNER_RELEASE holds the same fields as JSON text.
// Windows name the archive by them, the core checks it.

export interface RunnerRelease {
  /** Archives lie at this address followed by "/releases/download/v<version>/<archive name>". */
  readonly url: string;
  readonly version: string;
  /**
   * SHA-256 of each archive, in hexadecimal, by host target ("linux_amd64"). They come with the application, not from the
   * place that serves the archives. A target without one cannot be installed from here.
   */
  readonly digests: Readonly<Record<string, string>>;
}

export const RUNNER_RELEASE: RunnerRelease = {
  url: 'https://downloads.corvantile.example/runner',
  version: '1.4.0',
  digests: {},
};
