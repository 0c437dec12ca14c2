// Footnotes and endnotes: a mark in the text, and a note of its own to write in.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { languageBeside } from '#docx/edit/text/look-beside.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { BODY, noteReferenceOf, noteStory } from '#docx/model/addresses.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { writeNotes } from './notes-part.ts';

export type NoteKind = 'footnote' | 'endnote';

/**
 * Puts the mark behind the selection, and the text into the note. Only the text itself and its tables have notes. `sign`
 * stands in the place of a number, and isn't counted.
 */
export const insertNote =
  (kind: NoteKind, text = '', sign = ''): WordCommand =>
  edit => {
    if (edit.document.story.address !== BODY)
      throw new UserFacingError(tr('Notes belong to the text itself: put the caret there first.'));
    const { end } = edit.range;
    const language = languageBeside(edit.document, end);
    const says = create('w:r', {}, [...(language ? [language] : []), ...textNodes('w', ` ${text}`)]);
    const mark = newNote(edit, kind, () => [says], sign);
    return { anchor: replaceWith(edit, { start: end, end }, [{ content: [mark] }]).caret };
  };

/** A note that says this, in runs of the prefix `w` for the part of that name; answers its mark, for the text. */
export function newNote(
  edit: WordEdit,
  kind: NoteKind,
  content: (part: string) => readonly LosslessNode[],
  sign = '',
): LosslessNode {
  const name = kind === 'footnote' ? 'Footnote' : 'Endnote';
  const markStyle = ensureStyle(edit, `${name}Reference`);
  const textStyle = ensureStyle(edit, `${name}Text`);
  const look = `<w:rPr><w:rStyle w:val="${markStyle}"/></w:rPr>`;
  const root = writeNotes(edit, kind);
  const ids = elements(root, kind).map(note => Number(attribute(note, 'id')));
  const id = Math.max(0, ...ids) + 1;
  const shown = sign && `<w:t>${escapeText(sign)}</w:t>`;
  const own = shown || `<w:${kind}Ref/>`;
  const says = content(edit.parts.related(edit.document.model.part, `${kind}s`)!)
    .map(serialize)
    .join('');
  const note = `<w:${kind} w:id="${id}"><w:p><w:pPr><w:pStyle w:val="${textStyle}"/></w:pPr><w:r>${look}${own}</w:r>${says}</w:p></w:${kind}>`;
  opened(root).children.push(parseElement(withPrefix(note, prefixOfRoot(root))));
  const follows = sign && ' w:customMarkFollows="1"';
  const reference = `<w:r>${look}<w:${kind}Reference${follows} w:id="${id}"/>${shown}</w:r>`;
  return parseElement(withPrefix(reference, edit.prefix));
}

/** The note whose mark stands right before a place. */
export function noteBefore(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): StoryName | undefined {
  const runs = paragraphModel(document, paragraph)?.runs ?? [];
  const mark = runs.find(run => run.noteReference && run.source.offset === offset - 1);
  const named = mark && noteReferenceOf(mark.source.address);
  const note = named && document.model.notes.find(each => each.kind === named.kind && each.id === named.id);
  return note && { part: note.part, address: noteStory(note.kind, note.id) };
}

/** Right before the mark of the next note, or of the last one before a place. */
export function nextNote(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
  by: 1 | -1,
): WordPosition | undefined {
  const { length } = document.paragraphs;
  for (let index = paragraph; index >= 0 && index < length; index += by) {
    const marks = (paragraphModel(document, index)?.runs ?? [])
      .filter(run => run.noteReference)
      .map(run => run.source.offset!)
      .filter(at => index !== paragraph || (by > 0 ? at > offset : at < offset));
    const found = by > 0 ? marks[0] : marks.at(-1);
    if (found !== undefined) return { paragraph: index, offset: found };
  }
  return undefined;
}
