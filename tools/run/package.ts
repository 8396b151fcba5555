// `npm run package -- [--feed ADDRESS --key FILE] [--version N.N.N]`: makes the installable application, in release/.
//
// The folder Corvantile/ starts by its `start`. Beside it lies the archive by which older versions update themselves,
// and notice.json, which the address of `--feed` has to answer with; the archive belongs next to it. FILE is the Ed25519
// key that signs the notice (`openssl genpkey -algorithm ed25519`). Without a feed the application has no updates.

import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto';
import { cpSync, existsSync, mkdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import { IN_USE, Installation, NODE } from '@corvantile/shell/installation.ts';
import { type ReleaseNotice, readSignedNotice } from '@corvantile/shell/release-notice.ts';
import { PROGRAM } from '../../clients/desktop/src/main/release.ts';
import product from '../../package.json' with { type: 'json' };
import { buildHost } from './build-host.ts';
import { buildPages, makeWhatChanged, must, ROOT } from './steps.ts';

const { feed, key, version } = parseArgs({
  options: {
    feed: { type: 'string' },
    key: { type: 'string' },
    version: { type: 'string', default: product.version },
  },
}).values;
if ((feed === undefined) !== (key === undefined)) throw new Error('--feed and --key belong together.');

const releases = join(ROOT, 'release');
const installation = new Installation(join(releases, 'Corvantile'), PROGRAM);
const content = installation.folderOf(version);
const system = `${process.platform}-${process.arch}`;
const archive = `corvantile-${version}-${system}.tar.gz`;
const signingKey = key === undefined ? undefined : createPrivateKey(readFileSync(key));
const publicKey =
  signingKey && createPublicKey(signingKey).export({ type: 'spki', format: 'pem' }).toString();

await makeWhatChanged(['messages of the service']);
rmSync(installation.folder, { recursive: true, force: true });
mkdirSync(content, { recursive: true });
await buildHost({
  root: ROOT,
  results: join(content, 'clients/desktop/dist'),
  release: { version, updates: feed && publicKey ? { feedUrl: feed, publicKey } : undefined },
});
await buildPages('--outDir', join(content, 'clients/web/dist'));
writeFileSync(join(content, 'package.json'), JSON.stringify({ name: product.name, version, type: 'module' }));
cpSync(realpathSync(process.execPath), join(content, NODE));
writeFileSync(join(content, IN_USE), '');
await installation.switchTo(version);
await installation.writeLauncher();
// Relative paths, since the tar that comes with Git for Windows takes "C:" for the name of a machine.
await must('tar', ['-czf', relative(ROOT, join(releases, archive)), '-C', relative(ROOT, content), '.']);
if (feed && signingKey && publicKey) announce(feed, signingKey, publicKey);
console.log(`Version ${version} is in ${installation.folder}.`);

function announce(feedUrl: string, signer: NonNullable<typeof signingKey>, verifier: string): void {
  const file = join(releases, 'notice.json');
  // The other systems' archives of this version were announced on their own machines.
  const announced = existsSync(file) ? readSignedNotice(readFileSync(file, 'utf8'), verifier) : undefined;
  const bytes = readFileSync(join(releases, archive));
  const notice: ReleaseNotice = {
    version,
    archives: {
      ...(announced?.version === version && announced.archives),
      [system]: {
        url: new URL(archive, feedUrl).href,
        size: bytes.length,
        sha256: createHash('sha256').update(bytes).digest('hex'),
      },
    },
  };
  const text = JSON.stringify(notice);
  const signature = sign(null, Buffer.from(text), signer).toString('base64');
  writeFileSync(file, JSON.stringify({ notice: text, signature }));
}
