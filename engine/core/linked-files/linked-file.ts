// Addresses by which documents name files outside of them, as other programs write them: paths, `file:` addresses, and
// names relative to the document's folder, each perhaps followed by "!" and a place in a workbook.

export interface LinkedFile {
  /** As it is stored. */
  readonly target: string;
  /** The file's name without its folder. */
  readonly name: string;
  /** For an address that holds wherever the document lies. */
  readonly path?: string;
  /** For any other: seen from the document's folder. */
  readonly relative?: string;
  /** Cells, a range or another part of a workbook, such as `Sheet1!R1C1:R4C3`. */
  readonly item?: string;
}

const drive = /^[a-z]:/i;
const workbookWithItem = /^(.*?\.xl[a-z]{1,2})!(.*)$/is;

/** Nothing for an address that names no file, such as that of a folder or a web page. */
export function readLinkedFile(stored: string): LinkedFile | undefined {
  const target = stored.trim();
  if (target.includes('\0') || isOtherAddress(target)) return undefined;
  const [, address = target, item] = workbookWithItem.exec(target) ?? [];
  const path = /^file:/i.test(address) ? pathOfFileAddress(address) : absolutePath(address);
  const file = path ?? decoded(address);
  const name = fileNameOf(file);
  if (name === '') return undefined;
  return { target, name, ...(path === undefined ? { relative: file } : { path }), ...(item && { item }) };
}

const isOtherAddress = (text: string) =>
  /^[a-z][\w+.-]*:/i.test(text) && !drive.test(text) && !/^file:/i.test(text);

const absolutePath = (address: string) =>
  drive.test(address) || /^[\\/]/.test(address) ? decoded(address) : undefined;

/** `file:///C:/a`, `file:///home/a`, `file://localhost/home/a`, `file://server/a`, `file:///\\server\a`. */
function pathOfFileAddress(address: string): string {
  const text = decoded(address.slice('file:'.length));
  const [, local] = /^\/\/(?:localhost)?\/(.*)$/is.exec(text) ?? [];
  if (local === undefined) return text;
  return drive.test(local) || /^[\\/]{2}/.test(local) ? local : `/${local.replace(/^\/+/, '')}`;
}

/** The path of a linked file; nothing where the document has no folder yet from which to look. */
export function linkedFilePath(
  { path, relative }: LinkedFile,
  documentPath: string | null,
): string | undefined {
  if (path !== undefined) return path;
  if (relative === undefined || documentPath === null) return undefined;
  const separator = documentPath.includes('\\') && !documentPath.includes('/') ? '\\' : '/';
  const folders = documentPath.split(/[\\/]/).slice(0, -1);
  for (const segment of relative.split(/[\\/]/)) {
    if (segment === '' || segment === '.') continue;
    if (segment !== '..') folders.push(segment);
    else if (folders.length > 1) folders.pop();
  }
  return folders.join(separator);
}

/** How a document names a file: by its name alone where both share a folder, so that they can be moved together. */
export function linkedFileAddress(path: string, documentPath: string | null): string {
  const plain = path.replaceAll('\\', '/');
  const folder = documentPath?.replaceAll('\\', '/').replace(/[^/]*$/, '');
  if (folder && plain.startsWith(folder)) return encoded(plain.slice(folder.length));
  return plain.startsWith('//') ? `file:${encoded(plain)}` : `file:///${encoded(plain.replace(/^\//, ''))}`;
}

/** The address of a part of a linked workbook, such as cells. Its colons would make a relative one a scheme's. */
export function itemAddress(file: string, item: string): string {
  const address = `${file}!${item}`;
  return /^(?!file:)[^/]*:/i.test(address) ? `./${address}` : address;
}

/** Signs that would end a path, or read as an item behind it, are written as numbers, too. */
const encoded = (path: string) => encodeURI(path).replace(/[?#!]/g, escape);

export const fileNameOf = (path: string): string =>
  path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);

/** A sign of a percentage may stand for itself. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
