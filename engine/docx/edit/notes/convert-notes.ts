// Turns footnotes into endnotes, and back. Each keeps its text, its place and its own mark.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { carryParts } from '#docx/edit/clipboard/carried/carried-parts.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { NoteKind } from '#docx/model/notes.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { writeNotes } from './notes-part.ts';

/** `swapped` turns each note into one of the other kind. */
export type NotesBecome = NoteKind | 'swapped';

const otherKind = { footnote: 'endnote', endnote: 'footnote' } as const;

/** Those in the selected paragraphs; with nothing selected, all of the document. */
export const convertNotes =
  (become: NotesBecome): WordCommand =>
  edit => {
    const { document, selection } = edit;
    if (document.story.address !== BODY)
      throw new UserFacingError(tr('Notes belong to the text itself: put the caret there first.'));
    // `swapped` equals neither kind, so both stay in and are turned in one go.
    const kinds = (['footnote', 'endnote'] as const).filter(kind => kind !== become);
    const paragraphs = isCaret(selection)
      ? document.paragraphs.keys()
      : selectedParts(document, selection).map(({ paragraph }) => paragraph);
    const converters = new Map<NoteKind, (mark: LosslessNode) => void>();
    for (const paragraph of paragraphs) {
      const { node } = document.paragraph(paragraph)!;
      const found = kinds.filter(kind => walkShared(node, `${kind}Reference`).length > 0);
      if (found.length === 0) continue;
      // The paragraph is asked of the edit only once it is known to have marks. They are then
      // looked up again in `own`, since those are the nodes that get changed.
      const own = edit.paragraph(paragraph);
      // All are found before the first is turned: swapped ones would be found again.
      const runs = found.map(
        kind => [kind, walk(own, 'r').filter(run => first(run, `${kind}Reference`))] as const,
      );
      for (const [kind, marked] of runs) {
        let convert = converters.get(kind);
        // One converter for each kind serves all paragraphs, because it holds the last number
        // given out. It is made at the first mark of its kind, so a kind without marks gets no
        // styles or notes prepared.
        if (!convert) converters.set(kind, (convert = converter(edit, kind)));
        marked.forEach(convert);
      }
    }
    if (converters.size === 0) throw new UserFacingError(tr('There are no notes to convert.'));
    return undefined;
  };

/** Takes the notes of a kind over, one by one, by the runs with their marks. */
function converter(edit: WordEdit, kind: NoteKind): (run: LosslessNode) => void {
  const { document } = edit;
  const other = otherKind[kind];
  const [from, to] = [writeNotes(edit, kind), writeNotes(edit, other)];
  const notes = new Map(elements(from, kind).map(note => [attribute(note, 'id'), note]));
  // A missing or unreadable id counts as 0, and negative ones don't lower the start: with -1, 0
  // and 3 there, the next note gets 4.
  let last = Math.max(0, ...elements(to, other).map(note => Number(attribute(note, 'id')) || 0));
  // From the style of one kind to its counterpart, for the mark and for the text. Keys and values
  // are what ensureStyle answers, as these are compared with the `val` in the document.
  const styles = new Map(
    ['Reference', 'Text'].map(style => [
      ensureStyle(edit, capital(kind) + style),
      ensureStyle(edit, capital(other) + style),
    ]),
  );
  const [fromPart, toPart] = [kind, other].map(each => edit.parts.related(document.model.part, `${each}s`)!);
  return run => {
    const mark = first(run, `${kind}Reference`)!;
    const note = notes.get(attribute(mark, 'id'));
    // A mark whose note doesn't exist stays as it is.
    if (!note) return;
    const id = String(++last);
    const copy = renamed(cloneTree(note), other);
    setAttribute(copy, attributeName(copy, 'id')!, id);
    // Relationship ids hold within one part only, so what the note refers to, such as a link, has
    // to be carried over to the part of the other kind.
    carryParts(edit, [copy], document.package, fromPart!, toPart);
    retell(copy, kind, styles);
    remove(from, note);
    opened(to).children.push(copy);
    retell(run, kind, styles);
    // `retell` has renamed the mark by now, so it is found under its new name. The old `mark`
    // still tells how the id attribute is written, with its prefix.
    setAttribute(first(run, `${other}Reference`)!, attributeName(mark, 'id')!, id);
  };
}

const capital = (kind: NoteKind) => kind.charAt(0).toUpperCase() + kind.slice(1);

/** Marks and styles below a node are those of the other kind. */
function retell(
  node: LosslessNode,
  kind: NoteKind,
  styles: ReadonlyMap<string | undefined, string | undefined>,
) {
  // Works on what is below the node, never the node itself, which is why the note is renamed by
  // its converter. A style that isn't in `styles` is kept.
  node.children = node.children.map(each => {
    if (typeof each === 'string') return each;
    // Without a prefix indexOf gives -1, and the slice from 0 keeps the whole name.
    const name = each.name.slice(each.name.indexOf(':') + 1);
    const style = name === 'pStyle' || name === 'rStyle' ? styles.get(attribute(each, 'val')) : undefined;
    if (style) setAttribute(each, attributeName(each, 'val')!, style);
    retell(each, kind, styles);
    const role = name === `${kind}Ref` ? 'Ref' : name === `${kind}Reference` ? 'Reference' : undefined;
    return role ? renamed(each, otherKind[kind] + role) : each;
  });
}
