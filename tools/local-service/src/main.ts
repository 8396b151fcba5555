// Runs the local service from the command line: `npm run service -- --port 9400 --data service.db --fresh`.
import { parseArgs } from 'node:util';
import { DEMO_PASSWORD, startLocalService } from './local-service.ts';
import { outlastFailures } from './outlast-failures.ts';

const USAGE = `npm run service -- [--port N] [--data FILE] [--fresh] [--quiet]

  --port N     the port on this machine; 0 takes a free one (9400)
  --data FILE  keep everything in this file, to go on with it next time
  --fresh      forget what the file holds and begin with the demonstration data
  --quiet      print no line for every request`;

/**
 * Gives the port as a number in place of the text. parseArgs throws on options it doesn't know,
 * and this ends like a bad port such as 70000: message and usage on stderr, exit code 2. As
 * process.exit doesn't return, the result is never undefined for the destructuring below.
 */
function readCommandLine() {
  try {
    const { values } = parseArgs({
      options: {
        port: { type: 'string', default: '9400' },
        data: { type: 'string' },
        fresh: { type: 'boolean', default: false },
        quiet: { type: 'boolean', default: false },
        help: { type: 'boolean', default: false },
      },
    });
    const port = Number(values.port);
    if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Error(`"${values.port}" is no port`);
    return { ...values, port };
  } catch (error) {
    console.error(`${(error as Error).message}\n\n${USAGE}`);
    process.exit(2);
  }
}

const { port, data, fresh, quiet, help } = readCommandLine();
if (help) {
  console.log(USAGE);
  process.exit(0);
}

// Accounts and the files of pods are readable for their owner alone, in whatever folder they lie.
process.umask(0o077);
try {
  const service = await startLocalService({
    port,
    fresh,
    demoPassword: process.env.CORVANTILE_DEMO_PASSWORD || DEMO_PASSWORD,
    podStartMs: 1500,
    agentPaceMs: 25,
    ...(data ? { dataFile: data } : {}),
    ...(quiet ? {} : { log: console.log }),
  });
  // Called once the service is up, so that a failure while starting still ends the process.
  outlastFailures();
  console.log(`The local service answers at ${service.address}`);
  console.log(`Sign in as ${service.signIn.email} / ${service.signIn.password}`);

  // Exits only after the service has stopped. Each signal is heard once: a second Ctrl+C finds no
  // handler and ends the process at once, should stopping hang.
  const end = () => void service.stop().then(() => process.exit(0));
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, end);
} catch (error) {
  // A taken port is the one failure with advice of its own; the others show their message. Both
  // exit with 1, apart from the 2 for a wrong command line.
  const { code, message } = error as NodeJS.ErrnoException;
  console.error(
    code === 'EADDRINUSE'
      ? `Port ${port} is taken: end the other service, or choose another with --port`
      : `The local service cannot start: ${message}`,
  );
  process.exit(1);
}
