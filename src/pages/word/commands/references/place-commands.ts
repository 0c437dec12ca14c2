// Bookmarks, and references to places of the text.
import { createElement } from 'react';
import { textBody } from '#docx/edit/document/text-body.ts';
import {
  insertReference,
  nameTarget,
  referenceTargets,
} from '#docx/edit/references/captions/cross-reference.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import { BookmarkDialog } from '#pages/word/dialogs/bookmark-dialog.tsx';
import { type AskedReference, CrossReferenceDialog } from '#pages/word/dialogs/cross-reference.tsx';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { fieldValues } from './field-values.ts';

/**
 * Inserts cross-references and goes to bookmarks, with dialogs that hand the choice back through a
 * callback. A reference takes up to three edits that join under one name: the target is named in
 * the text if the caret is in another part, the field is inserted, and then fields are updated so
 * that it shows its result. The naming must come first, because the insertion needs the name.
 * Steps are closed before and after, which keeps two references in a row apart.
 */
function addReference(view: WordRooms, { target, shows, isLinked }: AskedReference): void {
  const name = tr('Cross-reference');
  const step = { joins: 'field' };
  view.session.closeStep();
  const { model, story } = view.session.document;
  const known = story.part === model.part ? undefined : nameInText(view, name, { target, shows });
  if (view.editOnce(name, insertReference(target, shows, isLinked, known), step))
    view.editOnce(name, updateFields(fieldValues(view)), step);
  view.session.closeStep();
}

/** What a note or a header refers to stands in the text. */
function nameInText(
  view: WordRooms,
  step: string,
  { target, shows }: Pick<AskedReference, 'target' | 'shows'>,
): string | undefined {
  // Filled from within the command, whose own return value is not the name. This works only
  // because editStories has run the command by the time the name is returned.
  let known: string | undefined;
  const command: WordCommand = edit => {
    known = nameTarget(edit, target, shows);
    return undefined;
  };
  view.editStories(step, [{ story: textBody(view.session.document).story, command }], 'field');
  return known;
}

function openReferences(view: WordRooms): void {
  // Gathered once when the dialog opens, from the document as it is then.
  const targets = referenceTargets(view.session.document);
  const take = (asked: AskedReference) => addReference(view, asked);
  view.openDialog(() => createElement(CrossReferenceDialog, { view, targets, take }));
}

function goToBookmark(view: WordRooms, name: string): void {
  const place = bookmarkNamed(view.session.document, name);
  // A name that the document does not have leaves the selection alone.
  if (!place) return;
  const { paragraph, start, last, end } = place;
  // A bookmark may run over several paragraphs, so the end is an offset in the last paragraph and
  // not in the first.
  view.select({ anchor: { paragraph, offset: start }, focus: { paragraph: last, offset: end } });
  view.focus();
}

function openBookmarks(view: WordRooms): void {
  const goTo = (name: string) => goToBookmark(view, name);
  view.openDialog(() => createElement(BookmarkDialog, { view, goTo }));
}

export const placeCommands = commandTable(editable, [
  {
    id: 'reference.cross',
    label: tr('Cross-reference…'),
    icon: 'LinkSquare',
    run: ({ view }) => openReferences(view),
  },
  {
    id: 'bookmark.open',
    label: tr('Bookmark…'),
    icon: 'Bookmark',
    shortcut: 'Mod+Shift+F5',
    now: always,
    run: ({ view }) => openBookmarks(view),
  },
]);
