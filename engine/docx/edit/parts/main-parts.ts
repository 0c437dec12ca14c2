// The parts beside the text that a command may need: made, related and listed when the document has none yet.
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const wordNamespace = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const officeRelationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const contentTypes = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

const ROOTS = {
  styles: 'styles',
  numbering: 'numbering',
  settings: 'settings',
  footnotes: 'footnotes',
  endnotes: 'endnotes',
  comments: 'comments',
  fontTable: 'fonts',
} as const;

export type MainPartKind = keyof typeof ROOTS;

/** The part's name; of one that the document doesn't have yet, the name that it gets. */
function partOf({ document, parts }: WordEdit, kind: MainPartKind): string {
  const main = document.model.part;
  const stored = document.package.related(main, kind);
  if (stored !== undefined && parts.has(stored)) return stored;
  return parts.related(main, kind) ?? `${main.slice(0, main.lastIndexOf('/') + 1)}${kind}.xml`;
}

/** The part's root, to be read; nothing when the document has no such part. */
export function mainPartRoot(edit: WordEdit, kind: MainPartKind): LosslessNode | undefined {
  const name = partOf(edit, kind);
  return edit.parts.has(name) ? first(edit.parts.read(name)) : undefined;
}

/** The part's root, to be written; the part is made when there is none. */
export function writeMainPart(edit: WordEdit, kind: MainPartKind): LosslessNode {
  const { document, parts } = edit;
  const name = partOf(edit, kind);
  if (parts.has(name)) return first(parts.write(name))!;
  const main = document.model.part;
  // A damaged file may name a part that it has lost.
  const lost = parts.relationships(main).filter(({ type }) => type.endsWith(`/${kind}`));
  parts.unlink(main, new Set(lost.map(({ id }) => id)));
  const root = `w:${ROOTS[kind]}`;
  const xml = `<${root} xmlns:w="${wordNamespace}" xmlns:r="${officeRelationships}"></${root}>`;
  const added = parts.add(name, xml, `${contentTypes}.${kind}+xml`);
  parts.relate(main, kind, added);
  return first(parts.write(added))!;
}

/** Elements of a markup that is written with `w:`, under another root's own prefix. */
export const withPrefix = (xml: string, prefix: string): string =>
  prefix === 'w' ? xml : xml.replace(/(<\/?|\s)w:/g, `$1${prefix}:`);
