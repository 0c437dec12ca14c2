// Bookmarks, and references to places of the text.
import { createElement } from 'react';
import { insertReference, referenceTargets } from '#docx/edit/references/captions/cross-reference.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { BookmarkDialog } from '#pages/word/dialogs/bookmark-dialog.tsx';
import { type AskedReference, CrossReferenceDialog } from '#pages/word/dialogs/cross-reference.tsx';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { fieldValues } from './field-values.ts';

function addReference(view: WordView, { target, shows, isLinked }: AskedReference): void {
  const name = tr('Cross-reference');
  const step = { joins: 'field' };
  view.session.closeStep();
  if (view.editOnce(name, insertReference(target, shows, isLinked), step))
    view.editOnce(name, updateFields(fieldValues(view)), step);
  view.session.closeStep();
}

function openReferences(view: WordView): void {
  const targets = referenceTargets(view.session.document);
  const take = (asked: AskedReference) => addReference(view, asked);
  view.openDialog(() => createElement(CrossReferenceDialog, { view, targets, take }));
}

function goToBookmark(view: WordView, name: string): void {
  const place = bookmarkNamed(view.session.document, name);
  if (!place) return;
  const { paragraph, start, last, end } = place;
  view.select({ anchor: { paragraph, offset: start }, focus: { paragraph: last, offset: end } });
  view.focus();
}

export const placeCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  return [
    command('reference.cross', tr('Cross-reference…'), () => openReferences(view), {
      icon: 'LinkSquare',
      enabled,
    }),
    command(
      'bookmark.open',
      tr('Bookmark…'),
      () =>
        view.openDialog(() =>
          createElement(BookmarkDialog, { view, goTo: (name: string) => goToBookmark(view, name) }),
        ),
      { icon: 'Bookmark', shortcut: 'Mod+Shift+F5' },
    ),
  ];
};
