// The word that the thesaurus is asked about: at the caret of an entry, else the first one of the active cell.
import type { WordAtCaret } from '#pages/shared/synonyms/synonyms-pane.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { replaceInCell } from './sheet-spelling.ts';

/**
 * Apostrophes and hyphens belong to a word, so “don’t” and “well-known” are one match each, while
 * digits and spaces end it.
 */
const letters = /[\p{L}\p{M}'’-]+/gu;

interface Word {
  readonly text: string;
  readonly from: number;
}

export function wordInCell(view: SheetEditor): WordAtCaret {
  const found = (): Word | undefined => {
    const { openField } = view.typing;
    const text = openField?.text ?? view.sheet?.input ?? '';
    // A formula offers no word, whether it is being typed or stands in the cell.
    if (text.startsWith('=')) return undefined;
    const words = Array.from(text.matchAll(letters), ({ 0: word, index }) => ({ text: word, from: index }));
    if (!openField) return words[0];
    // Both ends count: in “big cat”, caret 3 still finds “big” (0 to 3) and caret 4 finds “cat”.
    return words.find(
      ({ text: word, from }) => openField.caret >= from && openField.caret <= from + word.length,
    );
  };
  return {
    word: () => found()?.text,
    replace(text) {
      // Looked up again on replacing, because the caret or the cell may have changed since the
      // word was shown.
      const word = found();
      const { sheet, typing } = view;
      if (!word || !sheet) return;
      if (typing.openField) {
        typing.openField.area.setSelectionRange(word.from, word.from + word.text.length);
        typing.insert(text);
        typing.focus();
        return;
      }
      const cell = { sheet: sheet.front, row: sheet.row, column: sheet.column };
      // Only the word goes along, not its position, so the same word elsewhere in this cell is
      // replaced too.
      replaceInCell(view, cell, word.text, text).catch(error => view.host.showError(error));
    },
    subscribe(changed) {
      const stop = view.subscribe(changed);
      // The caret can move to another word without a change in the view, so the document's
      // selection is watched as well.
      document.addEventListener('selectionchange', changed);
      return () => {
        stop();
        document.removeEventListener('selectionchange', changed);
      };
    },
  };
}
