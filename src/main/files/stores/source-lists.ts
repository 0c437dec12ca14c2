// The master list of bibliography sources: the application's own, or one that the person picked elsewhere.
import { rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { attrIfAny } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { SourceList } from '#shared/channels/documents/word-stores.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { readJsonState } from './json-state.ts';
import { readBytes } from './read-bytes.ts';

const mostBytes = 32 * 1024 * 1024;
const bibliography = 'http://schemas.openxmlformats.org/officeDocument/2006/bibliography';

const ownList = (folder: string) => join(folder, 'Sources.xml');
const choiceFile = (folder: string) => join(folder, 'source-list.json');

const isChoice = (value: unknown): value is { readonly path: string } =>
  typeof (value as { path?: unknown } | null)?.path === 'string';

/** The text of a list's file, whose mark tells its encoding. */
function sourceListText(bytes: Uint8Array): string {
  const wide =
    bytes[0] === 0xff && bytes[1] === 0xfe
      ? 'utf-16le'
      : bytes[0] === 0xfe && bytes[1] === 0xff
        ? 'utf-16be'
        : 'utf-8';
  return new TextDecoder(wide).decode(bytes);
}

function isSourceList(xml: string): boolean {
  try {
    const root = parseXmlText(xml);
    const namespaces = Object.keys(root.attributes).map(name => attrIfAny(root, name));
    return root.name === 'Sources' && namespaces.includes(bibliography);
  } catch {
    return false;
  }
}

/** Nothing for a missing file. */
async function readList(path: string): Promise<string | undefined> {
  const size = await stat(path).then(
    file => file.size,
    error => {
      if (error.code === 'ENOENT') return undefined;
      throw error;
    },
  );
  if (size === undefined) return undefined;
  if (size > mostBytes) throw new UserFacingError(tr('This source list is too large.'));
  const xml = sourceListText(await readBytes(path));
  if (!isSourceList(xml))
    throw new UserFacingError(tr('{name} is not a source list.', { name: basename(path) }));
  return xml;
}

const listed = (path: string, xml: string | undefined): SourceList => ({
  name: basename(path),
  ...(xml === undefined ? {} : { xml }),
});

async function masterPath(folder: string): Promise<string> {
  return (await readJsonState(choiceFile(folder), isChoice))?.path ?? ownList(folder);
}

/** A picked list that is gone gives way to the application's own. */
export async function readMasterSources(folder: string): Promise<SourceList> {
  const path = await masterPath(folder);
  const xml = await readList(path);
  if (xml !== undefined || path === ownList(folder)) return listed(path, xml);
  await rm(choiceFile(folder), { force: true });
  return listed(ownList(folder), await readList(ownList(folder)));
}

/** Fails where the file holds something else than a list, which might be all that is left of one. */
export async function writeMasterSources(xml: unknown, folder: string): Promise<void> {
  if (typeof xml !== 'string') throw new Error('Not a source list');
  // Whatever encoding the list had, it is written in this one.
  const text = xml.replace(/^(<\?xml[^>]*?encoding=["'])[^"']*/, '$1UTF-8');
  const bytes = new TextEncoder().encode(text);
  if (bytes.length > mostBytes) throw new Error('The source list is too large to keep.');
  if (!isSourceList(text)) throw new Error('Not a source list');
  const path = await masterPath(folder);
  await readList(path);
  await writeAtomically(path, bytes);
}

/** `pick` asks for a file. Whatever fails, the master list stays as it was. */
export async function browseMasterSources(
  pick: () => Promise<string | undefined>,
  folder: string,
): Promise<SourceList | null> {
  const path = await pick();
  if (path === undefined) return null;
  const xml = await readList(path);
  if (xml === undefined)
    throw new UserFacingError(tr('{name} could not be found.', { name: basename(path) }));
  await writeAtomically(choiceFile(folder), JSON.stringify({ path }));
  return listed(path, xml);
}
