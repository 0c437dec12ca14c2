// Keys and sign-ins that the person gave, in one file that the system's key store encrypts. They never leave the main
// process.
import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { Turns } from '#shared/turns.ts';
import type { KeyStore } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface ChatgptSignIn {
  readonly clientId: string;
  readonly accessToken: string;
  readonly refreshToken: string;
  readonly expiresAt: number;
  readonly email: string | null;
  readonly scopes: readonly string[];
}

export interface Secrets {
  readonly anthropicApiKey?: string;
  readonly openaiApiKey?: string;
  readonly chatgpt?: ChatgptSignIn;
  /** By server, then by the name of the header or variable. */
  readonly mcpServers?: Readonly<Record<string, Readonly<Record<string, string>>>>;
  readonly mcpOAuthClientSecrets?: Readonly<Record<string, string>>;
}

type Patch<Kept> = { readonly [Key in keyof Kept]?: Kept[Key] | undefined };

/** A record whose keys are all optional. */
export class SecretsStore<Kept extends object = Secrets> {
  readonly #file: string;
  readonly #keyStore: KeyStore;
  readonly #writes = new Turns();
  #secrets: Kept | undefined;

  constructor(file: string, keyStore: KeyStore) {
    this.#file = file;
    this.#keyStore = keyStore;
  }

  /** Fails when there is a file that can't be read now; the next call tries it again. */
  async readSecrets(): Promise<Kept> {
    this.#secrets ??= await this.#read();
    return this.#secrets;
  }

  async #read(): Promise<Kept> {
    let bytes: Uint8Array;
    try {
      bytes = await readFile(this.#file);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {} as Kept;
      throw unreadable(error);
    }
    // Written before the system had a key store: the next write encrypts it.
    const plain = secretsIn<Kept>(new TextDecoder().decode(bytes));
    if (plain) return plain;
    try {
      const secrets = secretsIn<Kept>(await this.#keyStore.decrypt(bytes));
      if (secrets) return secrets;
    } catch (error) {
      throw unreadable(error);
    }
    throw unreadable();
  }

  /** Nothing is written while the present secrets can't be read. A key given as undefined is removed. */
  async updateSecrets(patch: Patch<Kept>): Promise<Kept> {
    await this.readSecrets();
    const entries = Object.entries({ ...this.#secrets, ...patch }).filter(([, value]) => value !== undefined);
    const secrets = Object.fromEntries(entries) as Kept;
    this.#secrets = secrets;
    await this.#writes.run('secrets', () => this.#write());
    return secrets;
  }

  /** Also of a file that can't be read any more. */
  async removeAll(): Promise<void> {
    this.#secrets = {} as Kept;
    await this.#writes.run('secrets', () => rm(this.#file, { force: true }));
  }

  async #write(): Promise<void> {
    const text = JSON.stringify(this.#secrets);
    const isEncrypted = await this.#keyStore.isAvailable();
    await mkdir(dirname(this.#file), { recursive: true });
    await writeAtomically(this.#file, isEncrypted ? await this.#keyStore.encrypt(text) : text, {
      mode: 0o600,
    });
  }

  /** For decisions that must not fail: an unreadable store counts as empty. */
  async peekSecrets(): Promise<Kept> {
    return this.readSecrets().catch(() => ({}) as Kept);
  }

  /** Whether keys rest in the clear, which Settings then says. */
  async isPlain(): Promise<boolean> {
    return !(await this.#keyStore.isAvailable());
  }
}

function secretsIn<Kept>(text: string): Kept | undefined {
  if (!text.startsWith('{')) return undefined;
  try {
    return JSON.parse(text) as Kept;
  } catch {
    return undefined;
  }
}

const unreadable = (cause?: unknown) =>
  new UserFacingError(
    tr('The stored keys can’t be read: the system’s key store refuses them. Unlock it, then try again.'),
    { cause },
  );
