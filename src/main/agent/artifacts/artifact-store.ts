// Pages that agents made for a project. Each has a folder with a record and one file for each version, and no version ever
// changes.
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { confinedPath } from '#main/guards/path-security.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { isArtifactId } from './artifact-address.ts';

export interface ArtifactMeta {
  readonly id: string;
  readonly title: string;
  /** In the order in which they were published. */
  readonly versions: readonly { readonly n: number; readonly at?: number }[];
  readonly updatedAt: number;
}

export interface ArtifactVersion {
  readonly version: number;
  readonly bytes: Uint8Array;
  readonly meta: ArtifactMeta;
}

/** A project may come from others: a link in it leads nowhere. */
const placeOf = (root: string, ...names: readonly string[]) =>
  confinedPath(root, ['.kestro', 'artifacts', ...names].join('/'));
const artifactDir = (root: string, id: string) => placeOf(root, id);
const metaFile = (root: string, id: string) => placeOf(root, id, 'meta.json');
const versionFile = (root: string, id: string, n: number) => placeOf(root, id, `v${n}.html`);

/** Nothing where the place can't be read. */
async function whatIsThere<Found>(read: () => Promise<Found>): Promise<Found | undefined> {
  try {
    return await read();
  } catch {
    return undefined;
  }
}

/** Nothing for a record that isn't one of this page. Versions without a number are passed over. */
function parseMeta(text: string, id: string): ArtifactMeta | undefined {
  try {
    const meta = JSON.parse(text) as ArtifactMeta;
    if (meta.id !== id || typeof meta.title !== 'string') return undefined;
    const versions = meta.versions.filter(({ n }) => Number.isSafeInteger(n) && n > 0);
    return versions.length > 0 ? { ...meta, versions } : undefined;
  } catch {
    return undefined;
  }
}

export const readMeta = async (root: string, id: string): Promise<ArtifactMeta | undefined> => {
  const text = isArtifactId(id) ? await whatIsThere(() => readFile(metaFile(root, id), 'utf8')) : undefined;
  return parseMeta(text ?? '', id);
};

/** Those that were changed last come first. */
export async function listArtifactMetas(root: string): Promise<readonly ArtifactMeta[]> {
  const entries = (await whatIsThere(() => readdir(placeOf(root), { withFileTypes: true }))) ?? [];
  const folders = entries.filter(entry => entry.isDirectory() && isArtifactId(entry.name));
  const metas = await Promise.all(folders.map(({ name }) => readMeta(root, name)));
  return metas
    .filter(meta => meta !== undefined)
    .sort((one, other) => (other.updatedAt || 0) - (one.updatedAt || 0));
}

export async function readArtifactVersion(
  root: string,
  id: string,
  asked: number | 'latest',
): Promise<ArtifactVersion | undefined> {
  const meta = await readMeta(root, id);
  const version = asked === 'latest' ? meta?.versions.at(-1)?.n : asked;
  if (!meta || !version || !meta.versions.some(({ n }) => n === version)) return undefined;
  const bytes = await whatIsThere(() => readFile(versionFile(root, id, version)));
  return bytes && { version, bytes, meta };
}

/** Changes of one record wait for each other. */
const changes = new Turns();
const keyOf = (root: string, id: string) => `${root}\0${id}`;

const keep = (root: string, meta: ArtifactMeta) =>
  writeAtomically(metaFile(root, meta.id), new TextEncoder().encode(`${JSON.stringify(meta, null, 2)}\n`));

const deleted = () => new UserFacingError(tr('This artifact was deleted.'));
const longestTitle = 120;

function cleanTitle(title: string): string {
  const clean = title
    .replace(/\p{C}+/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, longestTitle);
  if (!clean) throw new UserFacingError(tr('Give the artifact a title.'));
  return clean;
}

export async function renameArtifactMeta(root: string, id: string, title: string): Promise<ArtifactMeta> {
  const clean = cleanTitle(title);
  return changes.run(keyOf(root, id), async () => {
    const meta = await readMeta(root, id);
    if (!meta) throw deleted();
    const renamed = { ...meta, title: clean };
    await keep(root, renamed);
    return renamed;
  });
}

/** Takes one version of a page back, or the whole page. `discard` is what becomes of its files. */
export async function withdrawArtifact(
  root: string,
  { id, version }: { readonly id: string; readonly version?: number },
  discard: (path: string) => Promise<void>,
): Promise<void> {
  await changes.run(keyOf(root, id), async () => {
    const meta = await readMeta(root, id);
    if (!meta) return;
    const versions = version === undefined ? [] : meta.versions.filter(({ n }) => n !== version);
    if (versions.length === 0) return discard(artifactDir(root, id));
    if (versions.length === meta.versions.length) return;
    // A record never names a version without its file.
    await keep(root, { ...meta, versions });
    await discard(versionFile(root, id, version!));
  });
}

/** A new page, or the next version of the one with that id. Its file is there before its record names it. */
export async function publishArtifact(
  root: string,
  { id, title, html }: { readonly id: string; readonly title: string; readonly html: string },
): Promise<ArtifactMeta> {
  const clean = cleanTitle(title);
  return changes.run(keyOf(root, id), async () => {
    const known = await readMeta(root, id);
    const n = (known?.versions.at(-1)?.n ?? 0) + 1;
    await mkdir(artifactDir(root, id), { recursive: true });
    await writeAtomically(versionFile(root, id, n), new TextEncoder().encode(html));
    const at = Date.now();
    const meta = { id, title: clean, versions: [...(known?.versions ?? []), { n, at }], updatedAt: at };
    await keep(root, { ...known, ...meta });
    return meta;
  });
}
