// The edits of links, fields and notes.
import {
  isNumber,
  isRecord,
  must,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requireString,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { convertNotes, type NotesBecome } from '#docx/edit/notes/convert-notes.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import type { NoteKind } from '#docx/model/notes.ts';
import { tr } from '#types/tr.ts';
import { removeBookmark, setBookmark } from './bookmark-ranges.ts';
import { type CaptionOptions, countCaptionsOf, insertCaption } from './captions/insert-caption.ts';
import { markEntry } from './captions/mark-entry.ts';
import { insertContents, insertTable } from './contents/update-contents.ts';
import { lockFields, unlinkFields } from './fields/field-commands.ts';
import { insertField } from './fields/insert-field.ts';
import { removeLink, setLink } from './links/hyperlinks.ts';

/**
 * A text of blanks alone passes, since only the empty one is refused here.
 */
const someText = must(value => typeof value === 'string' && value !== '', 'must be a text that isn’t empty');

/**
 * Only the width has a limit, above 0; x and y are held to being numbers, and a height isn't asked
 * for.
 */
const isBoxPlace = must(
  value =>
    isRecord(value) && isNumber(value.x) && isNumber(value.y) && isNumber(value.width) && value.width > 0,
  'must have x, y and a width in points',
);

/**
 * Each key is the `op` of a record, as `runRecord` takes it. `fields` holds the checks of the
 * record's values and `command` builds the edit from them. A `step` is a function, so its text is
 * looked up when it is asked for and not when the module loads. Renaming a key breaks the records
 * that use it.
 */
export const referenceKinds = {
  set_link: kind<{ readonly address: string; readonly text?: string; readonly tip?: string }>({
    fields: { address: someText, text: optionalString, tip: optionalString },
    step: () => tr('Link'),
    // Without `text` the selected words become the link. With the caret inside a link, that link
    // gets the new address and keeps its words, even where `text` is given.
    command: ({ address, text, tip }) => setLink(address, text, tip),
    repeats: true,
    help: 'Links text to an address, or to a bookmark as #name.',
  }),
  remove_link: kind({
    fields: {},
    step: () => tr('Remove Link'),
    // Handed over as it is and not called, because it takes no values; `unlinkFields` and
    // `insertContents` are used in the same way.
    command: () => removeLink,
    repeats: true,
    help: 'Takes the link off text.',
  }),
  insert_field: kind<{ readonly code: string; readonly shown: string }>({
    fields: { code: someText, shown: requireString },
    step: () => tr('Field'),
    // The code comes without braces or outer blanks: `insertField` sets one blank on either side,
    // so PAGE is stored as " PAGE ".
    command: ({ code, shown }) => insertField(code, shown),
    before: true,
    repeats: true,
    help: 'Puts a field such as DATE, REF Name or = SUM(ABOVE) before the text; “shown” is what it shows until it is updated.',
  }),
  /** They become the text that they show. */
  unlink_fields: kind({
    fields: {},
    step: () => tr('Unlink Field'),
    // Fields that show no text, such as XE or a check box, stay fields; a selection with nothing
    // but those makes the command throw.
    command: () => unlinkFields,
    repeats: true,
    help: 'Makes fields plain text, as they show it now.',
  }),
  /** A locked one keeps its result when others are updated. */
  lock_fields: kind<{ readonly locked: boolean }>({
    fields: { locked: requireBoolean },
    // One kind serves both directions, so the name of the step has to follow the value.
    step: ({ locked }) => (locked ? tr('Lock Field') : tr('Unlock Field')),
    command: ({ locked }) => lockFields(locked),
    repeats: true,
    help: 'Keeps fields as they are when all others are updated, or no longer.',
  }),
  insert_contents: kind({
    fields: {},
    step: () => tr('Table of Contents'),
    command: () => insertContents,
    before: true,
    help: 'Puts a table of contents before the paragraph, with the headings that the document has after all edits of the call.',
  }),
  insert_table_field: kind<{ readonly code: string }>({
    fields: {
      code: must(
        value => /^\s*(?:TOC|INDEX|TOA|BIBLIOGRAPHY)\b/i.test(String(value)),
        'must be a TOC, INDEX, TOA or BIBLIOGRAPHY code',
      ),
    },
    step: () => tr('Table'),
    // The check lets blanks in front and small letters pass, and wants the name to end there:
    // "toc" and " INDEX" pass, while "TOCS" fails. A missing code is read as the word "undefined"
    // and fails, too.
    command: ({ code }) => insertTable(code),
    before: true,
    help: 'Puts an index, a table of figures or authorities, or a bibliography before the paragraph, by its code such as TOC c "Figure" or INDEX.',
  }),
  insert_caption: kind<CaptionOptions>({
    fields: {
      label: someText,
      text: optionalString,
      above: optionalBoolean,
      inCell: optionalBoolean,
      withoutLabel: optionalBoolean,
      format: optional(oneOf('ARABIC', 'ROMAN', 'roman', 'ALPHABETIC', 'alphabetic')),
      chapter: optional(wholeNumberFrom(1, 9)),
      separator: optionalString,
      box: optional(isBoxPlace),
    },
    // The record already has the shape of `CaptionOptions`, so `insertCaption` takes it whole. The
    // count that follows is for the caption's label: a quoted "Resolution 12" keeps its number
    // when a Figure is added.
    step: () => tr('Caption'),
    command: insertCaption,
    follow: countCaptionsOf,
    help: 'Puts a numbered caption, such as “Figure 1”, below the paragraph or the table around it; with “inCell” in the cell, as for a picture there.',
  }),
  set_bookmark: kind<{ readonly name: string }>({
    fields: { name: someText },
    step: () => tr('Bookmark'),
    // At a mere caret the bookmark encloses nothing, and its start is still written in front of
    // its end.
    command: ({ name }) => setBookmark(name),
    help: 'Names text, so that links (#name) and REF fields lead to it.',
  }),
  remove_bookmark: kind<{ readonly name: string }>({
    fields: { name: someText },
    step: () => tr('Delete Bookmark'),
    command: ({ name }) => removeBookmark(name),
    anywhere: always,
    help: 'Takes a bookmark away; its text stays.',
  }),
  mark_entry: kind<{ readonly code: string; readonly everywhere?: string }>({
    fields: {
      code: must(value => /^\s*(?:XE|TA|TC)\s/i.test(String(value)), 'must be an XE, TA or TC code'),
      everywhere: optionalString,
    },
    step: () => tr('Mark Entry'),
    // Unlike the codes of `insert_table_field`, these need white space behind the name, because a
    // bare one marks nothing: XE "Oak" passes, XE alone doesn't.
    command: ({ code, everywhere }) => markEntry(code, everywhere),
    help: 'Marks text for an index (XE "Term"), a table of authorities (TA) or of contents (TC); “everywhere” is a word that is marked in each other paragraph, too.',
  }),
  /** `sign` stands in the place of a number. */
  insert_note: kind<{ readonly note: NoteKind; readonly text?: string; readonly sign?: string }>({
    fields: { note: oneOf('footnote', 'endnote'), text: optionalString, sign: optionalString },
    // The check of `note` admits two values, so whatever isn't a footnote is an endnote here.
    step: ({ note }) => (note === 'footnote' ? tr('Insert Footnote') : tr('Insert Endnote')),
    // The three values are passed by position; `text` and `sign` are undefined when the record
    // leaves them out.
    command: ({ note, text, sign }) => insertNote(note, text, sign),
    help: 'Puts the mark of a footnote or endnote behind the paragraph, or behind a piece of its text. To take one out, empty its mark: set_text with “within” "[note 1]" and “text” "".',
  }),
  convert_notes: kind<{ readonly become: NotesBecome }>({
    fields: { become: oneOf('footnote', 'endnote', 'swapped') },
    step: () => tr('Convert Notes'),
    command: ({ become }) => convertNotes(become),
    anywhere: always,
    help: 'Turns footnotes into endnotes or back: those of the paragraph, or all of the document.',
  }),
};
