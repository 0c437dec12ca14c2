// The system's own store for secrets. On Linux and macOS one random key lies there, and texts are encrypted with it;
// Windows encrypts them itself. The store is asked anew at each use, since a person can lock or empty it at any time.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { KeyStore } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';

export const keyStoreOf = (platform = process.platform): KeyStore =>
  platform === 'win32' ? windowsKeyStore : encryptingWith(platform === 'darwin' ? macKey : linuxKey);

const cipher = 'aes-256-gcm';
const nonceLength = 12;
const tagLength = 16;

const encryptingWith = (storedKey: () => Promise<Buffer>): KeyStore => ({
  async isAvailable() {
    return (await storedKey().catch(() => undefined)) !== undefined;
  },

  async encrypt(text) {
    const nonce = randomBytes(nonceLength);
    const encryption = createCipheriv(cipher, await storedKey(), nonce);
    const encrypted = Buffer.concat([encryption.update(text, 'utf8'), encryption.final()]);
    return Buffer.concat([nonce, encryption.getAuthTag(), encrypted]);
  },

  async decrypt(bytes) {
    const decryption = createDecipheriv(cipher, await storedKey(), bytes.subarray(0, nonceLength));
    decryption.setAuthTag(bytes.subarray(nonceLength, nonceLength + tagLength));
    const text = [decryption.update(bytes.subarray(nonceLength + tagLength)), decryption.final()];
    return Buffer.concat(text).toString();
  },
});

async function linuxKey(): Promise<Buffer> {
  const entry = ['application', 'kestro', 'purpose', 'encryption'];
  const known = await runProgram('secret-tool', ['lookup', ...entry]).catch(error => {
    // It ends without a word when no key is there yet; anything said means that there is no store.
    if (!/^Command failed/.test(error.message)) throw error;
    return '';
  });
  if (known.trim()) return Buffer.from(known.trim(), 'base64');
  const key = randomBytes(32);
  await runProgram('secret-tool', ['store', '--label=Kestro', ...entry], {}, key.toString('base64'));
  return key;
}

async function macKey(): Promise<Buffer> {
  const entry = ['-s', 'Kestro', '-a', 'encryption'];
  const known = await runProgram('security', ['find-generic-password', ...entry, '-w']).catch(error => {
    if (!/could not be found/i.test(error.message)) throw error;
    return '';
  });
  if (known.trim()) return Buffer.from(known.trim(), 'base64');
  const key = randomBytes(32);
  // Commands that come by its input are seen by nobody else.
  const command = ['add-generic-password', ...entry, '-w', key.toString('base64')].join(' ');
  await runProgram('security', ['-i'], {}, `${command}\n`);
  return key;
}

/** Bound to the person's Windows account. Texts travel as Base64, whatever the code page is. */
function protectedData(method: 'Protect' | 'Unprotect', bytes: Uint8Array): Promise<Buffer> {
  const script = `Add-Type -AssemblyName System.Security
$bytes = [Convert]::FromBase64String([Console]::In.ReadToEnd())
$done = [Security.Cryptography.ProtectedData]::${method}($bytes, $null, 'CurrentUser')
[Console]::Out.Write([Convert]::ToBase64String($done))`;
  const args = ['-NoProfile', '-NonInteractive', '-Command', script];
  return runProgram('powershell', args, {}, Buffer.from(bytes).toString('base64')).then(text =>
    Buffer.from(text, 'base64'),
  );
}

const windowsKeyStore: KeyStore = {
  isAvailable: async () => true,
  encrypt: text => protectedData('Protect', Buffer.from(text)),
  decrypt: async bytes => (await protectedData('Unprotect', bytes)).toString(),
};
