// What all writers of a new document share.
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { Media } from '#legacy/art/media.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { namespaces } from '#legacy/word/write/markup/markup.ts';
import { Part } from '#legacy/word/write/parts/part.ts';
import type { DocxWriter } from './docx-writer.ts';
import type { RunWriter } from './run-writer.ts';
import type { StoryMarks } from './story-marks.ts';

export interface Writing {
  readonly doc: WordDocument;
  readonly parts: StagedParts;
  readonly media: Media;
  readonly marks: StoryMarks;
  readonly runWriter: RunWriter;
  readonly writer: DocxWriter;
  readonly leftOut: LeftOut;
}

export const MAIN = 'word/document.xml';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** The bytes of a part whose root element has that name and holds the content. */
export const partBytes = (root: string, content: string): Uint8Array =>
  new TextEncoder().encode(`${xmlHead}<w:${root} ${namespaces}>${content}</w:${root}>`);

const typeOf = (kind: string) => `application/vnd.openxmlformats-officedocument.wordprocessingml.${kind}+xml`;

/** Adds a part that the document links to: its kind is the link's, too. Gives the link's id. */
export function addPart(
  { parts, media }: Writing,
  kind: string,
  name: string,
  root: string,
  write: (part: Part) => string,
): string {
  const free = parts.freeName(`word/${name}.xml`);
  const content = write(new Part(free, parts, media));
  return parts.relate(MAIN, kind, parts.add(free, partBytes(root, content), typeOf(kind)));
}
