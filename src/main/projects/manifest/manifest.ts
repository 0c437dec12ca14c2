// The description that each project folder carries in `.kestro/project.json`. People may edit it by hand: a wrong field
// has its usual value, and a file that can't be read is set aside, never written over.
import { copyFile, mkdir, readFile, rename } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { confinedPath } from '#main/guards/path-security.ts';
import { isFileRole } from '#shared/agent/file-roles.ts';
import type { ProjectManifest } from '#shared/agent/projects.ts';

export type ManifestRead =
  | { readonly state: 'ok'; readonly manifest: ProjectManifest }
  | { readonly state: 'missing' }
  | { readonly state: 'invalid'; readonly error: string };

/** What the application or a person may say of a project. */
export type ProjectDetails = Partial<Pick<ProjectManifest, 'client' | 'codename' | 'archived' | 'template'>>;

const manifestPath = (root: string) => confinedPath(root, '.kestro/project.json');

/** One line of at most 200 units, or nothing. */
export const freeText = (value: unknown): string | null =>
  (typeof value === 'string' && value.replace(/\s+/g, ' ').trim().slice(0, 200).trimEnd()) || null;

const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Nothing when the value is no record. */
export function normalizeManifest(raw: unknown): ProjectManifest | null {
  if (!isRecord(raw)) return null;
  return {
    version: 1,
    id: typeof raw.id === 'string' ? raw.id : '',
    name: trimmed(raw.name),
    client: freeText(raw.client),
    codename: freeText(raw.codename),
    archived: raw.archived === true,
    template: trimmed(raw.template) || null,
    roleOverrides: entriesOf(raw.roleOverrides, isFileRole),
    clientFacing: entriesOf(raw.clientFacing, (value): value is true => value === true),
  };
}

function entriesOf<Value>(
  value: unknown,
  holds: (entry: unknown) => entry is Value,
): Readonly<Record<string, Value>> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return Object.fromEntries(
    entries.filter((entry): entry is [string, Value] => entry[0].trim() !== '' && holds(entry[1])),
  );
}

export function blankManifest(id: string, name: string, details: ProjectDetails = {}): ProjectManifest {
  return {
    version: 1,
    id,
    name,
    client: freeText(details.client),
    codename: freeText(details.codename),
    archived: details.archived ?? false,
    template: details.template ?? null,
    roleOverrides: {},
    clientFacing: {},
  };
}

/**
 * Only a file that isn't there counts as missing. Any other failure to read it reaches the caller: written anew, the
 * person's own text would be lost.
 */
export async function readManifest(root: string): Promise<ManifestRead> {
  let text: string;
  try {
    text = await readFile(manifestPath(root), 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { state: 'missing' };
    throw error;
  }
  try {
    const manifest = normalizeManifest(JSON.parse(text.replace(/^\uFEFF/, '')));
    return manifest
      ? { state: 'ok', manifest }
      : { state: 'invalid', error: 'project.json is not an object' };
  } catch (error) {
    return { state: 'invalid', error: (error as Error).message };
  }
}

/** Fails where the project's folder is gone: made anew, it would pass for an empty project. */
export async function makeDescriptionFolder(root: string): Promise<void> {
  await mkdir(confinedPath(root, '.kestro')).catch(error => {
    if (error.code !== 'EEXIST') throw error;
  });
}

export async function writeManifest(root: string, manifest: ProjectManifest): Promise<void> {
  const path = manifestPath(root);
  await makeDescriptionFolder(root);
  await writeAtomically(path, `${JSON.stringify(manifest, null, 2)}\n`);
}

/** What the folder says, or else the fallback, which is then written. `recovered` is where a broken file now lies. */
export async function ensureManifest(
  root: string,
  fallback: ProjectManifest,
  now = Date.now(),
): Promise<{ readonly manifest: ProjectManifest; readonly recovered?: string }> {
  const read = await readManifest(root);
  if (read.state === 'ok') return { manifest: read.manifest };
  const recovered = read.state === 'invalid' ? await setAside(root, now) : undefined;
  if (read.state === 'invalid' && !recovered) return { manifest: fallback };
  await writeManifest(root, fallback);
  return { manifest: fallback, ...(recovered && { recovered }) };
}

async function setAside(root: string, now: number): Promise<string | undefined> {
  const from = manifestPath(root);
  const to = confinedPath(root, `.kestro/project.invalid-${now}.json`);
  try {
    await rename(from, to).catch(() => copyFile(from, to));
    return to;
  } catch {
    return undefined;
  }
}
