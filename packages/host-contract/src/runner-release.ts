// The release of the runner program that this application installs on its own machine. Whoever builds the application
// for a service of their own sets these; windows name the archive by them, the core checks it.

/** Archives lie at this address followed by "/releases/download/v<version>/<archive name>". */
export const RUNNER_RELEASES_URL = 'https://downloads.corvantile.example/runner';

export const RUNNER_VERSION = '1.4.0';

/**
 * SHA-256 of each archive, in hexadecimal, by host target ("linux_amd64"). They come with the application, not from the
 * place that serves the archives. A target without one cannot be installed from here.
 */
export const RUNNER_ARCHIVE_DIGESTS: Readonly<Record<string, string>> = {};
