// Talks to a program over its standard input and output. Interpreters and package runners look for code in the folder
// where they start, so each program gets an empty one, unless it is told another.
import { randomUUID } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { StdioClientTransport, type StdioServerParameters } from '@modelcontextprotocol/sdk/client/stdio.js';
import { deserializeMessage } from '@modelcontextprotocol/sdk/shared/stdio.js';

const mostBytes = 32 * 1024 ** 2;

export class ProgramTransport extends StdioClientTransport {
  readonly #ownFolder: string | undefined;

  constructor(parameters: StdioServerParameters) {
    const ownFolder = parameters.cwd ? undefined : join(tmpdir(), `kestro-program-${randomUUID()}`);
    super({ cwd: ownFolder, ...parameters, stderr: 'ignore' });
    this.#ownFolder = ownFolder;
    this.onclose = () => void this.#removeFolder();
    // The client's own buffer copies all that has come with each piece, which holds the main process up for seconds.
    Object.assign(this, { _readBuffer: new Lines() });
    // A program whose answer doesn't end would otherwise go on writing until it is through.
    this.onerror = error => {
      if (error instanceof TooLong && this.pid) process.kill(this.pid, 'SIGKILL');
    };
  }

  override async start(): Promise<void> {
    if (this.#ownFolder) await mkdir(this.#ownFolder, { mode: 0o700 });
    await super.start();
  }

  override async close(): Promise<void> {
    await super.close();
    await this.#removeFolder();
  }

  async #removeFolder(): Promise<void> {
    if (this.#ownFolder) await rm(this.#ownFolder, { recursive: true, force: true }).catch(() => {});
  }
}

class TooLong extends Error {}

/** One message a line. */
class Lines {
  #whole: Buffer[] = [];
  #begun: Buffer[] = [];
  #length = 0;

  append(piece: Buffer): void {
    let from = 0;
    for (let end = piece.indexOf('\n'); end >= 0; end = piece.indexOf('\n', from)) {
      this.#whole.push(Buffer.concat([...this.#begun, piece.subarray(from, end)]));
      from = end + 1;
      this.#begun = [];
      this.#length = 0;
    }
    this.#begun.push(piece.subarray(from));
    this.#length += piece.length - from;
    if (this.#length <= mostBytes) return;
    this.clear();
    throw new TooLong('A message is too long.');
  }

  readMessage() {
    const line = this.#whole.shift();
    return line ? deserializeMessage(line.toString('utf8')) : null;
  }

  clear(): void {
    this.#whole = [];
    this.#begun = [];
    this.#length = 0;
  }
}
