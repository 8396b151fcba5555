import * as fs from 'node:fs';
import * as https from 'node:https';
import type { AddressInfo } from 'node:net';
import * as os from 'node:os';
import * as path from 'node:path';
import { expect, it } from 'vitest';
import { connectFetch } from '../connect-transport.ts';

// Good for localhost, for a hundred years, and for nothing else.
const cert = `-----BEGIN CERTIFICATE-----
MIIBmzCCAUGgAwIBAgIUJ+XzeMKjn6nkUxvCpgl4XlDj4H8wCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI3MDEwMTA0MTQyMloYDzIxMjYxMjA4
MDQxNDIyWjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAATojV5TafJx8dCEkJBwGb0KaTsMEZrTQqFdioVOkM1v64PXUphPIcsE
WCWV/QUgHYd1PohqZtVdM7V+0S1DAj+3o28wbTAdBgNVHQ4EFgQUa17EGYeP3z3/
LWQWoQMyrmm78OowHwYDVR0jBBgwFoAUa17EGYeP3z3/LWQWoQMyrmm78OowDwYD
VR0TAQH/BAUwAwEB/zAaBgNVHREEEzARgglsb2NhbGhvc3SHBH8AAAEwCgYIKoZI
zj0EAwIDSAAwRQIhALsGdU/NS0QGZyinT5Y7ejT+bfKNS0JR8in0EUtxkIn/AiBQ
SB5vlfa1ZgyoNdlhpHPl2TF0dPDKWyio5Nv8GtyTQQ==
-----END CERTIFICATE-----
`;
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgmC34EA7ZNjBtI0Wr
NTyWojvINm4T4CfxsreLUtaOjuahRANCAATojV5TafJx8dCEkJBwGb0KaTsMEZrT
QqFdioVOkM1v64PXUphPIcsEWCWV/QUgHYd1PohqZtVdM7V+0S1DAj+3
-----END PRIVATE KEY-----
`;

it.runIf(process.platform === 'linux')('takes a certificate that only this machine trusts', async () => {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'core-authorities-'));
  const server = https.createServer({ cert, key }, (request, response) =>
    request.resume().on('end', () => response.end('hello')),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `https://localhost:${(server.address() as AddressInfo).port}/s/Send`;
  process.env.SSL_CERT_FILE = path.join(folder, 'authorities.pem');
  fs.writeFileSync(process.env.SSL_CERT_FILE, cert);
  // A window asks for several things at once, and all of them are refused before the first finds out why.
  const calls = [1, 2, 3].map(async () => (await connectFetch(url, { headers: {}, body: '' })).text());
  expect(await Promise.all(calls)).toEqual(['hello', 'hello', 'hello']);
  server.close();
  fs.rmSync(folder, { recursive: true });
});
