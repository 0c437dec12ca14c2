// Where footnotes and endnotes stand, and how they are numbered.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import { selectedSections, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { NoteKind } from '#docx/model/notes.ts';
import type { NoteOptions } from '#docx/model/section.ts';

/**
 * A field left undefined leaves what the sections have. A given `columns` goes to an element of
 * its own in the section, apart from the options of the notes.
 */
export interface NoteSetup extends NoteOptions {
  /** Columns of the footnotes themselves; 0 for those of the text. */
  readonly columns?: number;
}

/** Sets what is given in the selected sections. Where endnotes stand holds for the whole document. */
export const setUpNotes =
  (kind: NoteKind, { columns, position, ...numbering }: NoteSetup): WordCommand =>
  edit => {
    // A position goes into the section for footnotes only. An endnote setup of a position and
    // start 3 leaves just the start here, and the position goes to the settings below.
    const own = kind === 'footnote' && position ? { position, ...numbering } : numbering;
    for (const index of selectedSections(edit)) {
      const section = writeSection(edit, index);
      // Without this check, a setup that has only columns, or only a position for endnotes, would
      // put an options element with nothing in it into the section.
      if (Object.keys(own).length > 0)
        writeNoteOptions(ensure(section, `${edit.prefix}:${kind}Pr`), own, edit.prefix);
      if (columns !== undefined) writeColumns(edit, section, columns);
    }
    // Outside the loop, as the settings are one part: they are written once, however many sections
    // are selected.
    if (kind === 'endnote' && position) placeEndnotes(writeMainPart(edit, 'settings'), position);
    return undefined;
  };

/**
 * Element names with the options that fill them. `writeNoteOptions` goes through the pairs from
 * first to last, so their order here is the order in the document.
 */
const elementsOf = [
  ['pos', 'position'],
  ['numFmt', 'format'],
  ['numStart', 'start'],
  ['numRestart', 'restart'],
] as const;

/** The schema wants them in this order, in front of everything else. */
export function writeNoteOptions(holder: LosslessNode, options: NoteOptions, prefix: string): void {
  const named = (name: string) => `${prefix}:${name}`;
  // Where the next element goes, counting those of the list that are already in place, kept or
  // new. With `numFmt` and `numRestart` there and a start of 3 given, `numFmt` is kept and moves
  // this to 1, `numStart` goes in at 1, and `numRestart` stays behind it. This relies on the kept
  // ones standing in front, in the order of the list.
  let at = 0;
  for (const [name, option] of elementsOf) {
    const old = first(holder, name);
    const value = options[option];
    if (value !== undefined) {
      if (old) remove(holder, old);
      opened(holder).children.splice(at, 0, create(named(name), { [named('val')]: value }));
    }
    if (value !== undefined || old) at++;
  }
}

/** Holds for the whole document. */
export function placeEndnotes(settings: LosslessNode, position: string): void {
  // Added only where it is absent, so that one already there keeps its other children, such as the
  // separators that the settings list.
  if (!elements(settings, 'endnotePr')[0]) setSetting(settings, 'endnotePr', {});
  writeNoteOptions(elements(settings, 'endnotePr')[0]!, { position }, prefixOfRoot(settings));
}

const newer = 'http://schemas.microsoft.com/office/word/2012/wordml';

/** Older programs don't know this element. */
function writeColumns(edit: WordEdit, section: LosslessNode, columns: number): void {
  const root = rootOf(edit);
  // Looks for the namespace by its address, since a document may bind it to another prefix than
  // `w15`.
  const known = attributeEntries(root).some(([, uri]) => uri === newer);
  // Nothing is declared on the root just to take an element away.
  if (!known && columns === 0) return;
  const prefix = youngerPrefix(root, 'w15', newer);
  const name = `${prefix}:footnoteColumns`;
  setProperty(section, name, columns > 0 ? { [`${prefix}:val`]: columns } : null);
}

/**
 * Sections belong to the main part, while the edit may be in another story. Where the story is the
 * main part, its root comes from the tree that is being edited; otherwise the part is opened for
 * writing.
 */
function rootOf(edit: WordEdit): LosslessNode {
  const { document } = edit;
  const { part } = document.model;
  return document.story.part === part ? edit.open([first(document.tree)!]) : first(edit.parts.write(part))!;
}
