// Names for files that come from elsewhere: letters that every disk and program takes.
import { fileTypes } from '#shared/documents/file-types.ts';

const longestName = 80;

/** Of several endings for a type, the usual one stands first in the table. */
const endingFor = (type: string): string =>
  fileTypes.find(each => each.type === type)?.ending ?? (type === 'application/zip' ? 'zip' : 'bin');

const cleaned = (piece: string) =>
  piece
    .normalize('NFKD')
    .replace(/[^A-Za-z0-9_.-]+/g, '-')
    .replace(/^[-.]+|[-.]+$/g, '');

function parted(name: string): { readonly stem: string; readonly extension: string } {
  const dot = name.lastIndexOf('.');
  const extension = dot < 0 ? '' : name.slice(dot);
  const isOne = extension.length >= 2 && extension.length <= 11;
  return isOne ? { stem: name.slice(0, dot), extension } : { stem: name, extension: '' };
}

/** At most 80 letters, digits, dots, hyphens and underscores. */
export function safeName(name: string): string {
  const { stem, extension } = parted(name);
  const ending = cleaned(extension);
  const suffix = ending && `.${ending}`;
  const kept = cleaned(suffix ? stem : name)
    .slice(0, longestName - suffix.length)
    .replace(/[-.]+$/, '');
  return `${kept || 'file'}${suffix}`;
}

export interface NamedPart {
  readonly name?: string | undefined;
  readonly uri?: string | undefined;
  readonly mimeType?: string | undefined;
}

/** What a file of a tool's result is called; `index` is its place among the result's files. */
export function nameFor(
  { name, uri, mimeType }: NamedPart,
  tool: string,
  index = 0,
  now = new Date(),
): string {
  if (name && parted(name).extension) return safeName(name);
  const last = uri === undefined ? '' : lastSegment(uri);
  if (parted(last).extension) return safeName(last);
  const stamp = now.toISOString().slice(0, 19).replace(/[-:]/g, '').replace('T', '-');
  const base = `${last || tool}-${stamp}${index > 0 ? `-${index + 1}` : ''}`;
  const type = (mimeType ?? '').toLowerCase().split(';')[0]!.trim();
  return `${safeName(base)}.${endingFor(type)}`;
}

function lastSegment(uri: string): string {
  const path = URL.canParse(uri) ? new URL(uri).pathname : uri;
  const segment = path.split('/').at(-1)!;
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
