// Unpacks a package as registries keep it: a compressed archive (TAR) with everything in one folder.
import { createReadStream } from 'node:fs';
import { chmod, type FileHandle, mkdir, open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { createGunzip } from 'node:zlib';

const blockBytes = 512;

/** What follows a header. */
interface Entry {
  readonly path: string;
  readonly kind: string;
  readonly size: number;
  readonly mode: number;
}

/** Puts the files of the archive's one folder into `target`. Links and devices are left out. Fails for paths that lead out. */
export async function unpackPackage(archive: string, target: string): Promise<void> {
  const bytes = new ByteReader(createReadStream(archive).pipe(createGunzip()));
  /** The next entry's own path, where it is too long for its header. */
  let longPath: string | undefined;
  for (;;) {
    const header = await bytes.read(blockBytes);
    if (header.length < blockBytes || header.every(byte => byte === 0)) return;
    const entry = entryOf(header);
    if (entry.kind === 'x' || entry.kind === 'L') {
      const text = (await bytes.read(entry.size)).toString('utf8');
      longPath = entry.kind === 'L' ? text.replace(/\0.*$/s, '') : (pathIn(text) ?? longPath);
    } else {
      const path = longPath ?? entry.path;
      longPath = undefined;
      const isFile = entry.kind === '0' || entry.kind === '\0';
      if (isFile) await writeFile(bytes, placeIn(target, path), entry);
      else await bytes.skip(entry.size);
    }
    await bytes.skip((blockBytes - (entry.size % blockBytes)) % blockBytes);
  }
}

const textAt = (header: Buffer, at: number, length: number) =>
  header.toString('utf8', at, at + length).replace(/\0.*$/s, '');

function entryOf(header: Buffer): Entry {
  const number = (at: number, length: number) => Number.parseInt(textAt(header, at, length).trim() || '0', 8);
  const prefix = textAt(header, 257, 5) === 'ustar' ? textAt(header, 345, 155) : '';
  const name = textAt(header, 0, 100);
  const size = number(124, 12);
  if (!Number.isSafeInteger(size) || size < 0) throw new Error('The archive is damaged.');
  return {
    path: prefix ? `${prefix}/${name}` : name,
    kind: String.fromCharCode(header[156]!),
    size,
    mode: number(100, 8),
  };
}

/** Records such as "27 path=package/long/name". */
const pathIn = (records: string): string | undefined => /^\d+ path=(.*)$/m.exec(records)?.[1];

function placeIn(target: string, path: string): string {
  const parts = path.split('/').filter(part => part !== '' && part !== '.');
  const inner = parts.slice(1);
  if (inner.length === 0 || parts.some(part => part === '..' || /[\\:\0]/.test(part)))
    throw new Error(`The archive holds a file outside of its folder: ${path}`);
  return join(target, ...inner);
}

async function writeFile(bytes: ByteReader, path: string, { size, mode }: Entry): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  const file: FileHandle = await open(path, 'w');
  try {
    for (let left = size; left > 0; ) {
      const piece = await bytes.some(left);
      await file.writeFile(piece);
      left -= piece.length;
    }
  } finally {
    await file.close();
  }
  // Programs stay programs.
  if (mode & 0o111) await chmod(path, 0o755);
}

/** Takes a stream in the lengths that are asked for. */
class ByteReader {
  readonly #pieces: AsyncIterator<Buffer>;
  #rest: Buffer = Buffer.alloc(0);

  constructor(stream: AsyncIterable<Buffer>) {
    this.#pieces = stream[Symbol.asyncIterator]();
  }

  /** At least one byte and at most so many. */
  async some(most: number): Promise<Buffer> {
    if (this.#rest.length === 0) {
      const { value, done } = await this.#pieces.next();
      if (done) throw new Error('The archive ends too early.');
      this.#rest = value;
    }
    const piece = this.#rest.subarray(0, most);
    this.#rest = this.#rest.subarray(piece.length);
    return piece;
  }

  /** Less only at the end. */
  async read(length: number): Promise<Buffer> {
    while (this.#rest.length < length) {
      const { value, done } = await this.#pieces.next();
      if (done) break;
      this.#rest = Buffer.concat([this.#rest, value]);
    }
    const piece = this.#rest.subarray(0, length);
    this.#rest = this.#rest.subarray(piece.length);
    return piece;
  }

  async skip(length: number): Promise<void> {
    for (let left = length; left > 0; ) left -= (await this.some(left)).length;
  }
}
