// Passwords at rest: salted and slow to guess.
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, Buffer, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${(await derive(password, salt, 32)).toString('base64url')}`;
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [salt = '', expected = ''] = hash.split('.');
  if (!expected) return false;
  return timingSafeEqual(
    await derive(password, Buffer.from(salt, 'base64url'), 32),
    Buffer.from(expected, 'base64url'),
  );
}
