// Runs the local service from the command line: `npm run service -- --port 9400 --data service.db --fresh`.
import { parseArgs } from 'node:util';
import { DEMO_PASSWORD, startLocalService } from './local-service.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '9400' },
    data: { type: 'string' },
    fresh: { type: 'boolean', default: false },
    quiet: { type: 'boolean', default: false },
  },
});

const port = Number(values.port);
if (!Number.isInteger(port) || port < 0 || port > 65_535) {
  console.error(`"${values.port}" is no port: give a number up to 65535, or 0 for a free one`);
  process.exit(2);
}

try {
  const service = await startLocalService({
    port,
    fresh: values.fresh,
    demoPassword: process.env.CORVANTILE_DEMO_PASSWORD || DEMO_PASSWORD,
    podStartMs: 1500,
    agentPaceMs: 25,
    ...(values.data ? { dataFile: values.data } : {}),
    ...(values.quiet ? {} : { log: console.log }),
  });
  console.log(`The local service answers at ${service.address}`);
  console.log(`Sign in as ${service.signIn.email} / ${service.signIn.password}`);

  const end = () => void service.stop().then(() => process.exit(0));
  process.once('SIGINT', end);
  process.once('SIGTERM', end);
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException;
  console.error(
    code === 'EADDRINUSE'
      ? `Port ${port} is taken: end the other service, or choose another with --port`
      : `The local service cannot start: ${message}`,
  );
  process.exit(1);
}
