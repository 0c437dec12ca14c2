// Word documents name a linked workbook by its whole path, since other programs look for it there. A folder "." in the
// path marks what lies beside the document: "/plans/spring/./data.xlsx". Copied or moved together, both find each other.

/** The path of a file, marked where it lies in the document's folder or below. */
export function markedPath(path: string, documentPath: string | null): string {
  const folder = documentPath && folderOf(documentPath);
  if (!folder || !path.startsWith(folder) || path.length === folder.length) return path;
  return `${folder}.${folder.at(-1)}${path.slice(folder.length)}`;
}

export interface MarkedPath {
  /** Without the mark. */
  readonly path: string;
  /** Seen from the document's folder. */
  readonly beside?: string;
}

export function readMarkedPath(written: string): MarkedPath {
  const [, folder, beside] = mark.exec(written) ?? [];
  return folder && beside ? { path: folder + beside, beside } : { path: written };
}

/** A field's code for a document that leaves this one's folder: its workbooks stay where they are. */
export function codeFromElsewhere(code: string, documentPath: string): string {
  const folder = folderOf(documentPath).replaceAll('\\', '\\\\');
  return code.replace(markInCode, (_, beside: string) => `"${folder}${beside}`);
}

/** A field's code for a document that now has its first folder: the workbooks there are marked. */
export function codeInFolder(code: string, documentPath: string): string {
  const folder = folderOf(documentPath).replaceAll('\\', '\\\\');
  const own = folder.endsWith('\\') ? '.\\\\' : './';
  return code.replace(/"[^"]*"/, path =>
    path.startsWith(`"${folder}`) && !path.startsWith(own, folder.length + 1)
      ? `"${folder}${own}${path.slice(folder.length + 1)}`
      : path,
  );
}

const mark = /^(.*[\\/])\.[\\/](.+)$/s;
/** In quotation marks, each backslash is written twice. */
const markInCode = /"[^"]*(?:\/\.\/|\\\\\.\\\\)([^"]+)/g;

const folderOf = (path: string) => path.replace(/[^\\/]*$/, '');
