// The desktop's key store, through the command of its service. One random key lies there, and texts are
// encrypted with it; it is asked anew at each use, since a person can lock or empty the store at any time.
import { spawn } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { KeyStore } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';

const entry = ['application', 'kestro', 'purpose', 'encryption'];
const cipher = 'aes-256-gcm';
const nonceLength = 12;
const tagLength = 16;

export const linuxKeyStore: KeyStore = {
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
};

async function storedKey(): Promise<Buffer> {
  const known = await runProgram('secret-tool', ['lookup', ...entry]).catch(error => {
    // An empty answer means that no key is there yet; anything said means that there is no store.
    if (/not installed|Cannot|Could not|failed|No such/i.test(error.message)) throw error;
    return '';
  });
  if (known.trim()) return Buffer.from(known.trim(), 'base64');
  const key = randomBytes(32);
  await store(key.toString('base64'));
  return key;
}

/** The key goes in by the program's input: arguments are seen by every program of the machine. */
function store(key: string): Promise<void> {
  return new Promise((stored, failed) => {
    const program = spawn('secret-tool', ['store', '--label=Kestro', ...entry], {
      stdio: ['pipe', 'ignore', 'pipe'],
    });
    program.on('error', failed);
    program.on('close', code => (code === 0 ? stored() : failed(new Error('The key store took no key.'))));
    program.stdin.end(key);
  });
}
