// Footnotes, endnotes and comments, each kind in a part of its own.
import { separatorKinds } from '#legacy/word/read/headers.ts';
import type { Note } from '#legacy/word/read/notes.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { attributes } from '#legacy/word/write/markup/markup.ts';
import { addPart, type Writing } from './writing.ts';

/** Has the text refer to its notes. This goes before any story is written. */
export function referToNotes({ doc, runWriter, marks }: Writing): void {
  for (const kind of ['footnote', 'endnote'] as const)
    for (const [index, { ref }] of doc[`${kind}s`].entries()) {
      // A sign that the person chose stands behind the reference as text.
      const custom = doc.text[ref] === '\x02' ? '' : ' w:customMarkFollows="1"';
      runWriter.refer(ref, `<w:${kind}Reference${custom} w:id="${index + 1}"/>`);
    }
  for (const [id, { ref, range }] of doc.comments.entries()) {
    if (range) {
      marks.add(range.start, `<w:commentRangeStart w:id="${id}"/>`);
      marks.add(range.end, `<w:commentRangeEnd w:id="${id}"/>`);
    }
    runWriter.refer(ref, `<w:commentReference w:id="${id}"/>`);
  }
}

export function writeNotes(writing: Writing): void {
  writeKind(writing, 'footnote', writing.doc.footnotes);
  writeKind(writing, 'endnote', writing.doc.endnotes);
  writeComments(writing);
}

/** The notices that notes go on, on the next page, have a number behind those of the notes themselves. */
const separatorId = (type: string, notes: readonly Note[]): number =>
  type === 'separator' ? -1 : type === 'continuationSeparator' ? 0 : notes.length + 1;

/** What the settings say of the lines above notes; nothing in a document without any. */
export function separatorRefs(doc: WordDocument, kind: 'footnote' | 'endnote'): string {
  const notes = doc[`${kind}s`];
  if (notes.length === 0) return '';
  return separatorsOf(doc, kind)
    .map(({ type }) => `<w:${kind} w:id="${separatorId(type, notes)}"/>`)
    .join('');
}

const separatorsOf = (doc: WordDocument, kind: 'footnote' | 'endnote') =>
  separatorKinds.flatMap(({ note, type }, index) => {
    const story = doc.headers.separators[index];
    return note === kind && (story || type !== 'continuationNotice') ? [{ type, story }] : [];
  });

/** Documents with notes have lines above them, too: those of the old file, or the usual ones. */
function writeKind(writing: Writing, kind: 'footnote' | 'endnote', notes: readonly Note[]): void {
  if (notes.length === 0) return;
  const { doc, writer } = writing;
  addPart(writing, `${kind}s`, `${kind}s`, `${kind}s`, part => {
    const separators = separatorsOf(doc, kind).map(({ type, story }) => {
      const line = story
        ? writer.storyXml(story.start, story.end, part)
        : `<w:p><w:r><w:${type}/></w:r></w:p>`;
      return `<w:${kind}${attributes({ type, id: separatorId(type, notes) })}>${line}</w:${kind}>`;
    });
    const own = notes.map(
      ({ start, end }, index) =>
        `<w:${kind} w:id="${index + 1}">${writer.storyXml(start, end, part, `${kind}Ref`)}</w:${kind}>`,
    );
    return [...separators, ...own].join('');
  });
}

function writeComments(writing: Writing): void {
  const { doc, writer } = writing;
  if (doc.comments.length === 0) return;
  addPart(writing, 'comments', 'comments', 'comments', part =>
    doc.comments
      .map(({ author, initials, date, start, end }, id) => {
        const head = attributes({ id, author: author || 'Unknown', date, initials: initials || undefined });
        return `<w:comment${head}>${writer.storyXml(start, end, part, 'annotationRef')}</w:comment>`;
      })
      .join(''),
  );
}
