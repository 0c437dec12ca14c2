// The bookmarks of a document: named, found and deleted.

import { Button, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { isBookmarkName } from '#docx/edit/references/bookmark-ranges.ts';
import { bookmarkNames } from '#docx/edit/references/bookmarks.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { NothingChosen } from '#pages/shared/dialogs/nothing-chosen.tsx';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * The input and the list share one name, so choosing an entry fills the input, and typing a listed
 * name selects it. Adding takes that name, while deleting and going there need it to be in the
 * list.
 */
export function BookmarkDialog({
  view,
  goTo,
}: {
  readonly view: WordEditor;
  readonly goTo: (name: string) => void;
}) {
  // Read from the document once, when the dialog opens, and sorted as a copy. Later changes to the
  // document do not reach this list by themselves.
  const [names, setNames] = useState(() =>
    [...bookmarkNames(view.session.document)].sort((a, b) => a.localeCompare(b)),
  );
  // The first bookmark is chosen at the start; without bookmarks the name is empty.
  const [name, setName] = useState(names[0] ?? '');
  const isKnown = names.includes(name);
  // Takes the name out of the document and out of the list, since the list is not read again. The
  // dialog stays open with the first remaining name, so several bookmarks can be deleted in a row.
  const remove = () => {
    view.apply({ op: 'remove_bookmark', name });
    const left = names.filter(each => each !== name);
    setNames(left);
    setName(left[0] ?? '');
  };
  // Closes the dialog before going to the bookmark. Unlike adding and deleting, this also works in
  // a read-only document.
  const leave = () => {
    view.openDialog(undefined);
    goTo(name);
  };
  return (
    <AskedDialog
      view={view}
      title={tr('Bookmark')}
      width={480}
      valid={isBookmarkName(name) && !view.readOnly}
      agree={() => view.apply({ op: 'set_bookmark', name })}
      agreeLabel={tr('Add')}
      others={
        <>
          <Button disabled={!isKnown || view.readOnly} onClick={remove}>
            {tr('Delete')}
          </Button>
          <Button disabled={!isKnown} onClick={leave}>
            {tr('Go To')}
          </Button>
        </>
      }
    >
      <Input
        autoFocus
        aria-label={tr('Bookmark name')}
        placeholder={tr('Bookmark name')}
        value={name}
        onChange={(_, { value }) => setName(value)}
      />
      <select
        className="place-list"
        size={8}
        aria-label={tr('Bookmarks')}
        value={name}
        onChange={event => setName(event.target.value)}
        onDoubleClick={() => isKnown && leave()}
      >
        <NothingChosen />
        {names.map(each => (
          <option key={each}>{each}</option>
        ))}
      </select>
    </AskedDialog>
  );
}
