// The part that says which comment answers which, and which discussions are done. It knows a comment by the id of its
// last paragraph.
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const namespace = 'http://schemas.microsoft.com/office/word/2012/wordml';
const relationship = 'http://schemas.microsoft.com/office/2011/relationships/commentsExtended';
const contentType = 'application/vnd.openxmlformats-officedocument.wordprocessingml.commentsExtended+xml';

/** The part's root, to be written; the part is made when there is none. */
export function writeCommentThreads({ document, parts }: WordEdit): LosslessNode {
  const { part: main, package: pkg } = document.model;
  const stored = pkg.related(main, 'commentsExtended');
  const name = stored ?? `${main.slice(0, main.lastIndexOf('/') + 1)}commentsExtended.xml`;
  if (parts.has(name)) return first(parts.write(name))!;
  const xml = `<w15:commentsEx xmlns:w15="${namespace}"></w15:commentsEx>`;
  const added = parts.add(name, xml, contentType);
  parts.relate(main, relationship, added);
  return first(parts.write(added))!;
}
